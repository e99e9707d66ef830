#pragma once

#include "catalog/product_data.h"

/// Returns how many markets all products have together. The label of a template with everything contains this number.
inline qsizetype count_offers() {
    qsizetype count = 0;
    for (const CatalogProduct& product : ProductData::PRODUCTS()) count += product.markets.size();
    return count;
}
