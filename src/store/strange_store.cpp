#include "store/strange_store.h"

#include "foundation/task_result.h"
#include "store/card_store.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>

namespace {

void copy(const QString& strange, const QString& fresh) {
    QFile::remove(fresh);
    DatabaseManager(fresh).close();
    SQLite::Database database(fresh.toStdString(), SQLite::OPEN_READWRITE);
    database.exec("PRAGMA trusted_schema = OFF");
    SQLite::Statement attach(database, "ATTACH ? AS strange");
    attach.bind(1, strange.toStdString());
    attach.exec();
    database.exec(
        "INSERT OR IGNORE INTO main.listings (id, card_number, image_path, data_json) "
        "SELECT id, card_number, image_path, data_json FROM strange.listings WHERE id IS NOT NULL");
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
