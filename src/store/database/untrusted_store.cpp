#include "store/database/untrusted_store.h"

#include "foundation/task_result.h"
#include "store/database/database_manager.h"
#include "store/database/past_submission_table.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>

namespace {

void copy_listings(const QString& strange, SQLite::Database& fresh) {
    SQLite::Statement attach(fresh, "ATTACH ? AS strange");
    attach.bind(1, strange.toStdString());
    attach.exec();
    fresh.exec(
        "INSERT OR IGNORE INTO main.listings (id, card_number, image_path, data_json) "
        "SELECT id, card_number, image_path, data_json FROM strange.listings WHERE id IS NOT NULL");
}

void copy(const QString& strange, const QString& fresh) {
    const auto open = [](const QString& path) {
        SQLite::Database database(path.toStdString(), SQLite::OPEN_READWRITE);
        database.exec("PRAGMA trusted_schema = OFF");
        return database;
    };
    QFile::remove(fresh);
    DatabaseManager(fresh).close();
    {
        SQLite::Database database = open(fresh);
        copy_listings(strange, database);
    }
    SQLite::Database database = open(fresh);  // while the other one is attached, a name could mean either's table
    SQLite::Database other = open(strange);
    trace_table::add(database, trace_table::read(other));
}

}  // namespace

void copy_strange_listings(const QString& strange, const QString& fresh) {
    try {
        copy(strange, fresh);
    } catch (const SQLite::Exception& error) {
        const int kind = error.getErrorCode() & 0xff;
        const bool is_strange = kind == SQLITE_ERROR || kind == SQLITE_CORRUPT;  // the first: a column is missing
        throw TaskFailure(is_strange ? TaskError::Content : TaskError::File, QString::fromUtf8(error.what()));
    } catch (const std::exception& error) {
        throw TaskFailure(TaskError::File, QString::fromUtf8(error.what()));
    }
}
