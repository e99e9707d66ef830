/*
 * Salvages the readable rows of a card store into a new file, and carries the submissions of a
 * store that is being replaced over to its replacement. The recovery creates the tables, then
 * fills them one by one in a single transaction. The transfer works on such a salvaged copy
 * instead of the old store, merges its listings into the replacement in batches, and writes the
 * past submissions last.
 */
#include "store/database/store_recovery.h"

#include "store/database/database_manager.h"
#include "store/database/sqlite_error.h"
#include "store/database/store_tables.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {

/// Copies the rows before the first damaged page and after the last one, since a read stops at a damaged page.
void copy_readable_rows(const QString& damaged, SQLite::Database& fresh, const std::string& table,
                        const std::string& columns) {
    // If rows 5 and 6 of 10 are on a damaged page, for example, the first pass copies rows 1 to 4
    // and the second copies 10 down to 7. A table that the old store lacks fails in both passes
    // and stays empty.
    for (const char* order : {"ASC", "DESC"}) {
        try {
            SQLite::Database old(damaged.toStdString(), SQLite::OPEN_READONLY);
            store_tables::throw_if_newer(old);
            SQLite::Statement rows(old, "SELECT " + columns + " FROM " + table + " ORDER BY rowid " + order);
            std::string placeholders = "?";
            for (int i = 1; i < rows.getColumnCount(); ++i) placeholders += ", ?";
            SQLite::Statement copy(
                fresh, "INSERT OR IGNORE INTO " + table + " (" + columns + ") VALUES (" + placeholders + ")");
            while (rows.executeStep()) {
                // SQLite refuses to bind new values to a statement that has run until it is reset.
                copy.reset();
                for (int i = 0; i < rows.getColumnCount(); ++i) {
                    const SQLite::Column value = rows.getColumn(i);
                    if (value.isNull())
                        copy.bind(i + 1);
                    else if (value.isInteger())
                        copy.bind(i + 1, value.getInt64());
                    else
                        copy.bind(i + 1, value.getString());
                }
                copy.exec();
            }
            return;
        } catch (const SQLite::Exception& error) {
            // A full disk or a locked file is a temporary problem: a later attempt can copy all readable rows.
            if (primary_code(error) == SQLITE_FULL || is_lock(error, damaged)) throw;
        }
    }
}

}  // namespace

void recover_card_store(const QString& damaged, const QString& fresh) {
    // Rows left by an earlier attempt would win over those read now, since copying ignores keys
    // that already exist.
    QFile::remove(fresh);
    SQLite::Database database(fresh.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    store_tables::create(database);
    // If a lock or a full disk interrupts the copying, the rollback leaves the tables empty
    // instead of partly filled.
    SQLite::Transaction transaction(database);
    copy_readable_rows(damaged, database, "listings", "id, card_number, image_path, data_json");
    for (const char* const table : {"undecided", "deleted"})
        copy_readable_rows(damaged, database, table, "id, card_number, image_path, data_json, sent_json");
    // Without this row, the recovered store would no longer know that the copied snapshots are
    // still to be restored.
    copy_readable_rows(damaged, database, "discarded_session", "id");
    copy_readable_rows(damaged, database, "known_marks", "mark");
    copy_readable_rows(damaged, database, "traces", "id, look, template_id, sent_on, is_certain");
    transaction.commit();
}

QString recovery_copy_path(const QString& db_path) { return db_path + u".new"_s; }

void transfer_submissions(const QString& replaced, const KnownSubmissions& unsaved, const QString& replacement) {
    constexpr qsizetype CARDS_PER_BATCH = 500;  // a whole store may not fit into memory
    const QString copy = recovery_copy_path(replaced);
    // Declared before old_store, so that it runs after the copy has been closed, even if a later
    // step throws.
    const auto clean_up = qScopeGuard([&copy] { QFile::remove(copy); });
    try {
        recover_card_store(replaced, copy);
    } catch (const SQLite::Exception& error) {
        if (is_lock(error, replaced)) throw StoreLocked("Another program is using " + replaced.toStdString());
        throw;
    }
    DatabaseManager old_store(copy);
    // Must precede past_submissions(), so that the unsaved submissions are merged along with the
    // stored ones.
    old_store.save_many_cards(unsaved.listings);
    DatabaseManager store(replacement);
    StoreChanges changes;
    changes.keeps_session = true;
    changes.past_submissions = unsaved.past;
    QStringList ids;
    for (const PastSubmission& listing : old_store.past_submissions())
        if (listing.is_archived)
            changes.past_submissions.append(listing);
        else
            ids.append(listing.id);
    for (qsizetype i = 0; i < ids.size(); i += CARDS_PER_BATCH) {
        const QStringList batch = ids.mid(i, CARDS_PER_BATCH);
        const KnownSubmissions merged =
            merge_submissions(store.load_cards(batch), {.listings = old_store.load_cards(batch)});
        store.save_many_cards(merged.listings);
        changes.past_submissions += merged.past;
    }
    store.write(changes);
}
