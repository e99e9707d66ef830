#pragma once

#include "store/database/known_submissions.h"

#include <QString>

/// All that can still be read of a card store, damaged or not, in a new file. Throws SQLite::Exception, also while
/// another program holds the store: what may work later must not leave cards behind now. Throws a NewerStore, too.
void copy_readable_store(const QString& damaged, const QString& fresh);
QString readable_copy_of(const QString& db_path);  ///< where it lies until it is complete

/// A store that will take the place of another one, damaged or not, learns what that one knows of the marketplace, as
/// far as it can be read. `unsaved` is what could not be written into it. Throws a std::exception: a StoreLocked while
/// another program holds it.
void take_over_online_facts(const QString& replaced, const OnlineFacts& unsaved, const QString& staying);
