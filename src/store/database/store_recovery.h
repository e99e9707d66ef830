#pragma once

#include "store/database/known_submissions.h"

#include <QString>

/// Copies the readable rows of a card store, damaged or not, to a new file. Throws a SQLite::Exception if SQLite
/// reports a lock or a full disk, since the copy would lack cards that a later attempt can read. Throws a NewerStore if
/// this version of the program doesn't support the store's format.
void recover_card_store(const QString& damaged, const QString& fresh);
QString recovery_copy_path(const QString& db_path);  ///< path of the new file until it replaces the store

/// Merges the submissions of the store at `replaced`, damaged or not, into the store at `replacement`, which will take
/// its place. `unsaved` are submissions that have not been written to the old store. Throws a std::exception on
/// failure, for example a StoreLocked.
void transfer_submissions(const QString& replaced, const KnownSubmissions& unsaved, const QString& replacement);
