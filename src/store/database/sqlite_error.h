#pragma once

#include <SQLiteCpp/Exception.h>

/// Returns the error's code for comparison with constants such as SQLITE_FULL. The complete code can contain further
/// details.
inline int primary_code(const SQLite::Exception& error) { return error.getErrorCode() & 0xff; }
