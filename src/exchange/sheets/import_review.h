#pragma once

#include "store/database/database_manager.h"
#include "store/templates/template_list.h"

#include <QHash>
#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>

/// Checks of imported listings before they are uploaded.
namespace import_review {

inline constexpr int FOLDER_TIMEOUT_MS = 5000;  ///< maximum time for checking all pictures

struct ImportProblems {
    qsizetype listing_count = 0;  ///< number of listings with problems
    /// Messages such as "Title (EN) is too long: #4 to #93". Those with the longest lists of listing numbers come last.
    QStringList lines = {};
};

/// Finds invalid texts and pictures, missing templates, and errors that the import stored in the listings' status. A
/// picture that can't be checked within `timeout_ms` counts as a problem, too. Blocks for up to this time while the
/// pictures are read in other threads. The result includes `known_problems`, which contains problems by listing
/// number.
ImportProblems find_problems(const QList<StoredCard>& listings, const TemplateList& templates,
                             int timeout_ms = FOLDER_TIMEOUT_MS, const QHash<int, QStringList>& known_problems = {});

/// Returns the listing numbers, such as 4 for "#4", of the imported listings that have the same title and picture path
/// as an existing listing.
QList<int> find_duplicates(const QList<CardRecord>& existing, const QList<StoredCard>& imported);

}  // namespace import_review
