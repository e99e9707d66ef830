#pragma once

#include <QByteArray>

namespace SQLite {
class Database;
}  // namespace SQLite

/// The tables of a card store. Their format version is stored as SQLite's `user_version`.
namespace store_tables {

/// Raise this number if an older version of the program would lose data by saving the file, for example a text that it
/// doesn't know. Older versions then leave the file unchanged. This version must still read all earlier formats.
inline constexpr int FORMAT = 2;

/// Creates missing tables, and sets the format version of a file that has none. Doesn't write to a file that has both,
/// even if its format is older, because that would fail if the file is locked or write-protected, and would look like a
/// change by another program. Throws a NewerStore in the same cases as throw_if_newer().
void create(SQLite::Database& database);

void set_format(SQLite::Database& database);  ///< call this in each transaction that writes to the tables

/// Throws a NewerStore if a newer version of the program has written the file in a format that this version doesn't
/// support. Also checks damaged files, since this version must not replace those of a newer one.
void throw_if_newer(SQLite::Database& database);

/// Reads the beginning of the file, even if another program has locked it. Returns an empty array on failure.
QByteArray read_header(SQLite::Database& database);

/// Removes the tables with data of the current session, such as snapshots. Listings and past submissions stay.
void drop_session(SQLite::Database& database);

}  // namespace store_tables
