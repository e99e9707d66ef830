#include "store/database/untrusted_store.h"

#include "foundation/task_result.h"
#include "store/database/database_manager.h"
#include "store/database/past_submission_table.h"
#include "store/database/sqlite_error.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>

namespace {

void copy_listings(const QString& untrusted, SQLite::Database& fresh) {
    SQLite::Statement attach(fresh, "ATTACH ? AS untrusted");
    attach.bind(1, untrusted.toStdString());
    attach.exec();
    fresh.exec(
        "INSERT OR IGNORE INTO main.listings (id, card_number, image_path, data_json) "
        "SELECT id, card_number, image_path, data_json FROM untrusted.listings WHERE id IS NOT NULL");
}

void copy(const QString& untrusted, const QString& fresh) {
    const auto open = [](const QString& path) {
        SQLite::Database database(path.toStdString(), SQLite::OPEN_READWRITE);
        database.exec("PRAGMA trusted_schema = OFF");
        return database;
    };
    QFile::remove(fresh);
    DatabaseManager(fresh).close();
    {
        SQLite::Database database = open(fresh);
        copy_listings(untrusted, database);
    }
    // Reopens the new store without the untrusted one attached, so that table names can only refer to the new store.
    SQLite::Database database = open(fresh);
    SQLite::Database other = open(untrusted);
    past_submission_table::add(database, past_submission_table::read(other));
}

}  // namespace

void copy_untrusted_listings(const QString& untrusted, const QString& fresh) {
    try {
        copy(untrusted, fresh);
    } catch (const SQLite::Exception& error) {
        const int code = primary_code(error);
        // SQLITE_ERROR is a generic code. Since the statements are fixed, the untrusted tables must be the cause.
        const bool is_invalid = code == SQLITE_ERROR || code == SQLITE_CORRUPT;
        throw TaskFailure(is_invalid ? TaskError::Content : TaskError::File, QString::fromUtf8(error.what()));
    } catch (const std::exception& error) {
        throw TaskFailure(TaskError::File, QString::fromUtf8(error.what()));
    }
}
