/*
 * Reads, adds and deletes rows of the traces table, where ID, content and template together
 * identify a submission. Adding and deleting bind this key through the same helper, so a deletion
 * finds the row that an addition made. Adding a known submission merges it into its row.
 */
#include "store/database/past_submission_table.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {

// SQLite rejects new bindings on a statement that has been stepped, so the reset must come first.
// It lets one prepared statement serve the whole list.
void bind_key(SQLite::Statement& statement, const PastSubmission& submission) {
    statement.reset();
    statement.bind(1, submission.id.toStdString());
    statement.bind(2, static_cast<std::int64_t>(submission.content));
    statement.bind(3, static_cast<std::int64_t>(submission.template_id));
}

}  // namespace

QList<PastSubmission> past_submission_table::read(SQLite::Database& database) {
    QList<PastSubmission> submissions;
    try {
        // The date's type isn't checked: NULL, or text that is no ISO date, gives an invalid
        // QDate, and the row is kept.
        SQLite::Statement rows(database,
                               "SELECT id, look, template_id, sent_on, is_certain FROM traces "
                               "WHERE typeof(id) = 'text' AND typeof(look) = 'integer' "
                               "AND typeof(template_id) = 'integer' AND typeof(is_certain) = 'integer'");
        while (rows.executeStep())
            submissions.append(
                {.id = QString::fromStdString(rows.getColumn(0).getString()),
                 .content = static_cast<Fingerprint>(rows.getColumn(1).getInt64()),
                 .template_id = static_cast<Fingerprint>(rows.getColumn(2).getInt64()),
                 .sent_on = QDate::fromString(QString::fromStdString(rows.getColumn(3).getString()), Qt::ISODate),
                 .is_certain = rows.getColumn(4).getInt() != 0,
                 .is_archived = true});
    } catch (const SQLite::Exception& error) {
        // A store from a backup may lack the table or a column (SQLITE_ERROR). That is no failure: the result is empty.
        if (error.getErrorCode() != SQLITE_ERROR) throw;
    }
    return submissions;
}

void past_submission_table::add(SQLite::Database& database, const QList<PastSubmission>& submissions) {
    // An existing row keeps the later date, since ISO dates sort as text: adding 2024-02-10 to
    // 2024-03-01 leaves 2024-03-01. The coalesce is needed because max() returns NULL if an
    // argument is NULL. A certain submission stays certain, as max(1, 0) is 1.
    SQLite::Statement statement(database,
                                "INSERT INTO traces (id, look, template_id, sent_on, is_certain) "
                                "VALUES (?, ?, ?, ?, ?) ON CONFLICT (id, look, template_id) DO UPDATE SET "
                                "sent_on = max(coalesce(sent_on, ''), excluded.sent_on), "
                                "is_certain = max(is_certain, excluded.is_certain)");
    for (const PastSubmission& submission : submissions) {
        bind_key(statement, submission);
        // An invalid date becomes an empty string, which sorts before real dates and so can't
        // replace one.
        statement.bind(4, submission.sent_on.toString(Qt::ISODate).toStdString());
        statement.bind(5, submission.is_certain ? 1 : 0);
        statement.exec();
    }
}

void past_submission_table::remove(SQLite::Database& database, const QList<PastSubmission>& submissions) {
    SQLite::Statement statement(database, "DELETE FROM traces WHERE id = ? AND look = ? AND template_id = ?");
    for (const PastSubmission& submission : submissions) {
        bind_key(statement, submission);
        statement.exec();
    }
}
