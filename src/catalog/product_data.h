#pragma once

#include "catalog/catalog_product.h"
#include "catalog/market.h"
#include "catalog/page_locators.h"

#include <QList>
#include <QStringList>

/// The products, markets and colours as the factory has them. These tables never change and may be read from any
/// thread; what the user has made of them is the UserCatalog.
struct ProductData {
    static const QList<CatalogProduct>& PRODUCTS();
    static const CatalogProduct* product(QStringView product_id);  ///< null when there is none
    static QString title(QStringView product_id);           ///< for people; the id itself when there is no such product
    static QString titles(const QStringList& product_ids);  ///< "Tumbler, Tote bag"
    static bool has_background_color(QStringView product_id);
    static const OrderedMap<Market>& ALL_MARKETS();
    static const OrderedMap<QStringList>& ALL_COLORS();  ///< one colour, or two for a two-coloured product
    static const OrderedMap<ProductLocators>& SELECTORS();
    static const QStringList& LIGHT_COLORS();
    static const QStringList& DARK_COLORS();
};
