#pragma once

#include "catalog/catalog_product.h"
#include "catalog/market.h"
#include "catalog/page_locators.h"

#include <QList>
#include <QStringList>

/// Built-in products, markets and colors. They never change, so any thread may read them. The user's own prices and
/// preferred colors are in UserCatalog.
struct ProductData {
    static const QList<CatalogProduct>& PRODUCTS();
    static const CatalogProduct* product(QStringView product_id);  ///< null if the product is unknown
    static QString title(QStringView product_id);           ///< name shown to users; the ID if the product is unknown
    static QString titles(const QStringList& product_ids);  ///< names separated by commas, such as "Tumbler, Tote bag"
    static bool has_background_color(QStringView product_id);
    static const OrderedMap<Market>& ALL_MARKETS();
    /// Returns the CSS colors by color name: one or, for names such as "Red White" and "Brushed Steel", two.
    static const OrderedMap<QStringList>& ALL_COLORS();
    static const OrderedMap<ProductLocators>& SELECTORS();
    static const QStringList& LIGHT_COLORS();
    static const QStringList& DARK_COLORS();
};
