#pragma once

#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

QString joined(const QStringList& texts);           ///< such as "A, B and C"
QString country_names(const QStringList& markets);  ///< such as "the United States and Germany"

/// Returns the products with their countries, such as "Raglan and Tank top in Germany; Tumbler in the United States
/// (21.99)". `prices` contains the prices to mention, by ProductMarket::key().
QString offer_text(const OrderedMap<QStringList>& markets, const OrderedMap<QString>& prices = {});
