#include "store/database/store_tables.h"

#include "store/database/database_manager.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QtEndian>

#include <string>

namespace {

/// Statements that create missing tables. Only `listings` is required in an existing store.
///
/// `traces`: submissions, which remain if their listings are deleted or changed. A listing can have several rows, since
/// it can be submitted in different versions, on two computers, or before and after a backup is restored.
///
/// `undecided`: snapshots, which closing without saving restores. Most are taken before a card is first changed or
/// numbered, and updated after a submission. The snapshot of a new card has no data. `sent_json` holds the card as
/// submitted. It is set just before the submission, and cleared when the run has reported its outcome.
/// `deleted`: snapshots of the cards that the user has deleted and may restore before the program ends.
/// `discarded_session`: one row if the user closed without saving and the snapshots have not been restored yet.
/// `known_marks`: IDs of the changes that have been copied from the pending-changes file to the store. They are skipped
/// if the file still contains them later, for example because it could not be deleted.
constexpr const char* CREATE =
    "CREATE TABLE IF NOT EXISTS listings ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT);"
    "CREATE TABLE IF NOT EXISTS traces ("
    "id TEXT, look INTEGER, template_id INTEGER, sent_on TEXT, is_certain INTEGER, "
    "PRIMARY KEY (id, look, template_id));"
    "CREATE TABLE IF NOT EXISTS undecided ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT, sent_json TEXT);"
    "CREATE TABLE IF NOT EXISTS deleted ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT, sent_json TEXT);"
    "CREATE TABLE IF NOT EXISTS discarded_session (id INTEGER PRIMARY KEY);"
    "CREATE TABLE IF NOT EXISTS known_marks (mark TEXT PRIMARY KEY)";

int format_of(SQLite::Database& database) { return database.execAndGet("PRAGMA user_version").getInt(); }

/// Reads the format version from the file's header. Unlike `PRAGMA user_version`, this also works if the file is
/// truncated.
int format_in_header(SQLite::Database& database) {
    constexpr int OFFSET = 60;
    const QByteArray header = store_tables::read_header(database);
    return header.startsWith("SQLite format 3") ? qFromBigEndian<qint32>(header.constData() + OFFSET) : 0;
}

}  // namespace

void store_tables::create(SQLite::Database& database) {
    SQLite::Transaction transaction(database);
    throw_if_newer(database);
    database.exec(CREATE);
    if (format_of(database) == 0) set_format(database);
    transaction.commit();
}

void store_tables::set_format(SQLite::Database& database) {
    const int format = format_of(database);
    if (format > FORMAT) throw NewerStore();
    if (format < FORMAT) database.exec("PRAGMA user_version = " + std::to_string(FORMAT));
}

void store_tables::throw_if_newer(SQLite::Database& database) {
    if (format_in_header(database) > FORMAT || format_of(database) > FORMAT) throw NewerStore();
}

/// Uses SQLite's own file handle: on POSIX systems, closing another handle would release SQLite's locks.
QByteArray store_tables::read_header(SQLite::Database& database) {
    QByteArray header(72, '\0');
    sqlite3_file* file = nullptr;
    sqlite3_file_control(database.getHandle(), nullptr, SQLITE_FCNTL_FILE_POINTER, &file);
    if (!file || !file->pMethods) return {};
    const int outcome = file->pMethods->xRead(file, header.data(), static_cast<int>(header.size()), 0);
    return outcome == SQLITE_OK || outcome == SQLITE_IOERR_SHORT_READ ? header : QByteArray();
}

void store_tables::drop_session(SQLite::Database& database) {
    for (const char* const table : {"undecided", "deleted", "discarded_session", "known_marks"})
        database.exec("DROP TABLE IF EXISTS " + std::string(table));
}
