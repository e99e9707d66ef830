#pragma once

#include "store/records/past_submission.h"

#include <QList>

namespace SQLite {
class Database;
}  // namespace SQLite

/// The table of a card store that holds what is left of listings that were sent and have gone. Failures are thrown
/// (SQLite::Exception).
namespace trace_table {

/// What makes no sense is left out: anybody may have made the file.
QList<EarlierListing> read(SQLite::Database& database);

void add(SQLite::Database& database, const QList<EarlierListing>& traces);
void remove(SQLite::Database& database, const QList<EarlierListing>& traces);  ///< their listings are back

}  // namespace trace_table
