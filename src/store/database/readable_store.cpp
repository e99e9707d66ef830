/*
 * Rescues the rows of a card store into a new file, and carries facts from a store over to the one
 * that replaces it. The rescue copies table by table in one transaction and tolerates damage, but
 * gives up on a full disk or a lock. The carry-over works on such a copy, to which it adds the
 * unsaved cards, and compares it with the staying store in batches. The replaced file itself is
 * only read.
 */
#include "store/database/readable_store.h"

#include "store/database/database_manager.h"
#include "store/database/store_tables.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {

// Extended codes hold the primary code in the low byte: SQLITE_BUSY_SNAPSHOT is 517, and 517 &
// 0xff is 5, SQLITE_BUSY.
int kind_of(const SQLite::Exception& error) { return error.getErrorCode() & 0xff; }

/// Copies every row that can still be read, from both ends, since damage in the middle stops a read.
void copy_readable_rows(const QString& damaged, SQLite::Database& fresh, const std::string& table,
                        const std::string& columns) {
    // If row 6 of 10 is damaged, the first pass copies rows 1 to 5 and the second rows 10 to 7.
    // The second pass runs only after an error in the first. If both fail, the rows copied so far
    // remain and the error is dropped, unless it is one of those rethrown below.
    for (const char* order : {"ASC", "DESC"}) {
        try {
            SQLite::Database old(damaged.toStdString(), SQLite::OPEN_READONLY);
            store_tables::throw_if_newer(old);
            SQLite::Statement rows(old, "SELECT " + columns + " FROM " + table + " ORDER BY rowid " + order);
            std::string places = "?";
            for (int i = 1; i < rows.getColumnCount(); ++i) places += ", ?";
            SQLite::Statement copy(fresh,
                                   "INSERT OR IGNORE INTO " + table + " (" + columns + ") VALUES (" + places + ")");
            while (rows.executeStep()) {
                copy.reset();
                for (int i = 0; i < rows.getColumnCount(); ++i) {
                    const SQLite::Column value = rows.getColumn(i);
                    // Integers and NULL keep their type; other values are bound as text. Columns
                    // count from 0, parameters from 1.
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
            // What may work later must not leave cards behind now.
            if (kind_of(error) == SQLITE_FULL || kind_of(error) == SQLITE_BUSY) throw;
        }
    }
}

}  // namespace

void copy_readable_store(const QString& damaged, const QString& fresh) {
    // SQLite would open a leftover file as it is, and its rows would mix with the new ones.
    QFile::remove(fresh);
    SQLite::Database database(fresh.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    store_tables::create(database);
    SQLite::Transaction transaction(database);
    copy_readable_rows(damaged, database, "listings", "id, card_number, image_path, data_json");
    for (const char* const table : {"undecided", "deleted"})
        copy_readable_rows(damaged, database, table, "id, card_number, image_path, data_json, sent_json");
    copy_readable_rows(damaged, database, "discarded_session", "id");
    copy_readable_rows(damaged, database, "known_marks", "mark");
    copy_readable_rows(damaged, database, "traces", "id, look, template_id, sent_on, is_certain");
    transaction.commit();
}

QString readable_copy_of(const QString& db_path) { return db_path + u".new"_s; }

void take_over_online_facts(const QString& replaced, const OnlineFacts& unsaved, const QString& staying) {
    constexpr qsizetype CARDS_AT_ONCE = 500;  // a store may be larger than the memory
    const QString copy = readable_copy_of(replaced);
    // Declared before the DatabaseManager of the copy and therefore runs after that has been
    // destroyed. Windows can't delete a file that SQLite still holds open.
    const auto clean_up = qScopeGuard([&copy] { QFile::remove(copy); });
    try {
        copy_readable_store(replaced, copy);
    } catch (const SQLite::Exception& error) {
        if (kind_of(error) == SQLITE_BUSY) throw StoreLocked("Another program is using " + replaced.toStdString());
        throw;
    }
    DatabaseManager before(copy);
    // Must precede the reads below, so that the unsaved cards count as part of the replaced store.
    before.save_many_cards(unsaved.listings);
    DatabaseManager store(staying);
    StoreChanges changes;
    changes.keeps_all = true;
    changes.traces = unsaved.traces;
    QStringList ids;
    for (const EarlierListing& listing : before.earlier_listings())
        listing.is_gone ? changes.traces.append(listing) : ids.append(listing.id);
    // 1200 IDs make batches of 500, 500 and 200. Cards are saved with each batch, but traces are
    // collected for one write at the end. A failure midway therefore leaves earlier batches saved.
    for (qsizetype i = 0; i < ids.size(); i += CARDS_AT_ONCE) {
        const QStringList some = ids.mid(i, CARDS_AT_ONCE);
        const OnlineFacts facts = facts_that_stay(store.load_cards(some), {.listings = before.load_cards(some)});
        store.save_many_cards(facts.listings);
        changes.traces += facts.traces;
    }
    store.write(changes);
}
