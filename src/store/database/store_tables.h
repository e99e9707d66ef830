#pragma once

#include <QByteArray>

namespace SQLite {
class Database;
}  // namespace SQLite

/// The tables of a card store, and their format's number, which the file holds as its `user_version`.
namespace store_tables {

inline constexpr int FORMAT = 1;

/// Creates the tables that are missing, and sets the number. Writes nothing to a complete file: any write fails while
/// another program holds the file, and looks like that program's change. Throws a NewerStore, see throw_if_newer().
void create(SQLite::Database& database);

/// Throws a NewerStore when a later version of the program, whose format this one doesn't know, has made the file.
/// Recognizes a damaged file, too, which must not be replaced either.
void throw_if_newer(SQLite::Database& database);

/// Reads the beginning of the file without a lock, also while another program holds it. Empty if that fails.
QByteArray read_header(SQLite::Database& database);

/// Removes from a copy the tables that only the running program and its next start need.
void drop_session(SQLite::Database& database);

}  // namespace store_tables
