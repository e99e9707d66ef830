#pragma once

#include "store/card_store.h"
#include "store/template_list.h"

#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>

/// What a seller should look at before imported listings go online.
namespace import_review {

/// One line for each listing with something wrong: its number and the reasons. Looks at the pictures, so it is to be
/// called from the `files` pool.
QStringList complaints(const QList<StoredCard>& listings, const TemplateList& templates);

/// How many of the new listings have title and picture of one that was there before.
qsizetype count_repeated(const QList<CardRecord>& earlier, const QList<CardRecord>& imported);

}  // namespace import_review
