#pragma once

#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

QString joined(const QStringList& texts);           ///< "A, B and C"
QString country_names(const QStringList& markets);  ///< "the United States and Germany"

/// What is offered where, by product: "Hoodie and T-Shirt in Germany; Tumbler in the United States".
QString offer_text(const OrderedMap<QStringList>& markets);
