#include "catalog/product_data.h"

#include <algorithm>

const CatalogProduct* ProductData::product(QStringView product_id) {
    const auto product = std::ranges::find(PRODUCTS(), product_id, &CatalogProduct::id);
    return product == PRODUCTS().end() ? nullptr : &*product;
}

QString ProductData::title(QStringView product_id) {
    const CatalogProduct* const known = product(product_id);
    return known ? known->title : product_id.toString();
}

QString ProductData::titles(const QStringList& product_ids) {
    QStringList titles;
    for (const QString& id : product_ids) titles.append(title(id));
    return titles.join(QStringLiteral(", "));
}

bool ProductData::has_background_color(QStringView product_id) {
    const CatalogProduct* const known = product(product_id);
    return known && known->has_background_color();
}
