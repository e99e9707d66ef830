#pragma once

#include "catalog/catalog_product.h"
#include "foundation/json.h"

#include <QList>

#include <optional>

/// How the user's prices and preferred colours stand in their files.
namespace choices_json {

/// Adds to what is to be written all that the file has beside it: a word that nobody here knows, with what stands
/// there.
void keep_unknown(const Json& file, Json& written);

Json from_prices(const QList<CatalogProduct>& products);
void copy_price(const CatalogProduct& product, PriceType type, const QString& market, Json& file);

/// Merges the prices of a file into the products. Unknown products are passed over; so is what has the wrong shape,
/// and then the result is false.
bool merge_prices(const Json& file, QList<CatalogProduct>& products);

Json from_colors(const QStringList& colors);
std::optional<QStringList> to_colors(const Json& colors);  ///< nothing unless it is a list of texts

}  // namespace choices_json
