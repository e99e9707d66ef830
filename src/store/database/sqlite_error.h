#pragma once

#include "foundation/files.h"

#include <SQLiteCpp/Exception.h>
#include <sqlite3.h>

/// Returns the error's code for comparison with constants such as SQLITE_FULL. The complete code can contain further
/// details.
inline int primary_code(const SQLite::Exception& error) { return error.getErrorCode() & 0xff; }

/// Returns whether the error was caused by another program that has locked the file. On Windows, SQLite can't open a
/// file that is locked exclusively, and reports that as SQLITE_CANTOPEN.
inline bool is_lock(const SQLite::Exception& error, const QString& db_path) {
    return primary_code(error) == SQLITE_BUSY || (primary_code(error) == SQLITE_CANTOPEN && files::is_locked(db_path));
}
