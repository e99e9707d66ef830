#pragma once

#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

QString joined(const QStringList& texts);           ///< "A, B and C"
QString country_names(const QStringList& markets);  ///< "the United States and Germany"

/// What is offered where, by product: "Hoodie and T-Shirt in Germany; Tumbler in the United States (21.99)". `prices`
/// are those that are to be named, by ProductMarket::key().
QString offer_text(const OrderedMap<QStringList>& markets, const OrderedMap<QString>& prices = {});
