#include "store/database/past_submission_table.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {

void bind_key(SQLite::Statement& statement, const EarlierListing& trace) {
    statement.reset();
    statement.bind(1, trace.id.toStdString());
    statement.bind(2, static_cast<std::int64_t>(trace.look));
    statement.bind(3, static_cast<std::int64_t>(trace.template_id));
}

}  // namespace

QList<EarlierListing> trace_table::read(SQLite::Database& database) {
    QList<EarlierListing> traces;
    try {
        SQLite::Statement rows(database,
                               "SELECT id, look, template_id, sent_on, is_certain FROM traces "
                               "WHERE typeof(id) = 'text' AND typeof(look) = 'integer' "
                               "AND typeof(template_id) = 'integer' AND typeof(is_certain) = 'integer'");
        while (rows.executeStep())
            traces.append(
                {.id = QString::fromStdString(rows.getColumn(0).getString()),
                 .look = static_cast<Mark>(rows.getColumn(1).getInt64()),
                 .template_id = static_cast<Mark>(rows.getColumn(2).getInt64()),
                 .sent_on = QDate::fromString(QString::fromStdString(rows.getColumn(3).getString()), Qt::ISODate),
                 .is_certain = rows.getColumn(4).getInt() != 0,
                 .is_gone = true});
    } catch (const SQLite::Exception& error) {
        if (error.getErrorCode() != SQLITE_ERROR) throw;  // another program's file may lack the table or a column
    }
    return traces;
}

void trace_table::add(SQLite::Database& database, const QList<EarlierListing>& traces) {
    SQLite::Statement statement(database,
                                "INSERT INTO traces (id, look, template_id, sent_on, is_certain) "
                                "VALUES (?, ?, ?, ?, ?) ON CONFLICT (id, look, template_id) DO UPDATE SET "
                                "sent_on = max(coalesce(sent_on, ''), excluded.sent_on), "
                                "is_certain = max(is_certain, excluded.is_certain)");
    for (const EarlierListing& trace : traces) {
        bind_key(statement, trace);
        statement.bind(4, trace.sent_on.toString(Qt::ISODate).toStdString());
        statement.bind(5, trace.is_certain ? 1 : 0);
        statement.exec();
    }
}

void trace_table::remove(SQLite::Database& database, const QList<EarlierListing>& traces) {
    SQLite::Statement statement(database, "DELETE FROM traces WHERE id = ? AND look = ? AND template_id = ?");
    for (const EarlierListing& trace : traces) {
        bind_key(statement, trace);
        statement.exec();
    }
}
