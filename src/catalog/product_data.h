#pragma once

#include "catalog/catalog_product.h"
#include "catalog/market.h"
#include "catalog/page_locators.h"

#include <QList>
#include <QStringList>

#include <optional>

/// The products, markets and colours. The tables never change and may be read from any thread; the working catalogue
/// and the preferred colours hold the user's choices and belong to the GUI thread.
struct ProductData {
    static const OrderedMap<Market>& ALL_MARKETS();
    static const OrderedMap<QStringList>& ALL_COLORS();  ///< one colour, or two for a two-coloured product
    static const QStringList& ACCESSORY_PRODUCTS();
    static const OrderedMap<ProductLocators>& SELECTORS();

    /// The working catalogue as it is now, with the user's prices. A copy: a reset replaces the catalogue whole.
    static const QList<CatalogProduct> PRODUCTS();
    static std::optional<CatalogProduct> product(QStringView product_id);

    /// Changes a price in the working catalogue; false when the product isn't offered in that market.
    static bool set_price(QStringView product_id, PriceType type, const QString& market, double price);

    static QStringList PREFERRED_LIGHT_COLORS();
    static QStringList PREFERRED_DARK_COLORS();
    static void set_preferred_colors(const QStringList& light, const QStringList& dark);

    static void load_custom_prices();  ///< merges: a price that the file lacks stays as it is
    static void save_custom_prices();
    static void load_preferred_colors();
    static void save_preferred_colors();
    static std::optional<ProductPrices> get_factory_product_prices(QStringView product_id);
    static void reset_all_prices_to_factory();  ///< the whole catalogue; deletes the price file

private:
    struct Choices;
    static Choices& choices();

    static const QList<CatalogProduct>& FACTORY_PRODUCTS();
    static const QStringList& FACTORY_LIGHT_COLORS();
    static const QStringList& FACTORY_DARK_COLORS();
};
