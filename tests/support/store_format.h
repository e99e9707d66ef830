#pragma once

#include "store/database/store_tables.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include <QString>

#include <string>

/// Stores a format version in a card store, as if another version of the program had written it.
inline void set_store_format(const QString& path, int format) {
    SQLite::Database(path.toStdString(), SQLite::OPEN_READWRITE)
        .exec("PRAGMA user_version = " + std::to_string(format));
}
