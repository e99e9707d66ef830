#pragma once

#include "store/records/past_submission.h"

#include <QList>

namespace SQLite {
class Database;
}  // namespace SQLite

/// Functions for the database table of submissions, which remain there if their listings are deleted or changed. They
/// throw a SQLite::Exception on failure.
namespace past_submission_table {

/// Reads all submissions. Skips rows in which a value other than the date has the wrong type.
QList<PastSubmission> read(SQLite::Database& database);

void add(SQLite::Database& database, const QList<PastSubmission>& submissions);
void remove(SQLite::Database& database, const QList<PastSubmission>& submissions);

}  // namespace past_submission_table
