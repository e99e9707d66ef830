#pragma once

#include "store/database/database_manager.h"
#include "store/templates/template_list.h"

#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>

/// What a seller should look at before imported listings go online.
namespace import_review {

inline constexpr int PATIENCE_MS = 5000;  ///< with folders on a network

struct Complaints {
    qsizetype listing_count = 0;  ///< that have something wrong
    QStringList lines = {};       ///< "Title (EN) is too long: #4 to #93"; the longest list of numbers comes last
};

/// All that makes a card red, and what keeps it from going online. Looks at the pictures, as far as their folders
/// answer in time, so it is to be called from the `files` pool.
Complaints complaints(const QList<StoredCard>& listings, const TemplateList& templates, int patience_ms = PATIENCE_MS);

/// The numbers of the new listings that have title and picture of one that was there before.
QList<int> repeated(const QList<CardRecord>& earlier, const QList<StoredCard>& imported);

}  // namespace import_review
