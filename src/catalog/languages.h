#pragma once

#include "foundation/ordered_map.h"

/// The languages in which a listing is written. A market's own language stands in ProductData::ALL_MARKETS().
namespace languages {

const OrderedMap<QString>& LANGUAGES_MAPPING();  ///< code to English name, in the order of the card's tabs

/// The language of a marketplace as its pages and spreadsheets call it: "GB" is the UK. Empty for an unknown one.
QString of_marketplace(QStringView code);

}  // namespace languages
