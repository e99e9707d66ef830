#pragma once

#include "foundation/ordered_map.h"

/// Languages in which listings are written. ProductData::ALL_MARKETS() contains the language of each market.
namespace languages {

/// Returns the languages' English names by language code, in the order of the language tabs on a card.
const OrderedMap<QString>& LANGUAGES_MAPPING();

/// Returns the language code of a market, or an empty string if the market is unknown. Accepts both "UK" and "GB",
/// because spreadsheets may contain either.
QString language_for_market(QStringView code);

}  // namespace languages
