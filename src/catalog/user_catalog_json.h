#pragma once

#include "catalog/catalog_product.h"
#include "foundation/json.h"

#include <QList>

#include <optional>

/// Conversion of the user's prices and preferred colors to and from JSON.
namespace user_catalog_json {

/// Recursively adds to `written` the keys that exist only in `file`, so that saving keeps entries that this version of
/// the program doesn't know.
void merge_missing_keys(const Json& file, Json& written);

Json from_prices(const QList<CatalogProduct>& products);

/// Copies one price of a product to `file`, which has the JSON structure of the prices file.
void copy_price(const CatalogProduct& product, PriceType type, const QString& market, Json& file);

/// Copies the prices in `file` to the products, whose other prices stay. Ignores unknown products. Skips invalid
/// entries and returns false if there are any.
bool merge_prices(const Json& file, QList<CatalogProduct>& products);

Json from_colors(const QStringList& colors);
std::optional<QStringList> to_colors(const Json& colors);  ///< std::nullopt if `colors` is not an array of strings

}  // namespace user_catalog_json
