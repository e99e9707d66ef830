#pragma once

#include "catalog/catalog_product.h"
#include "catalog/market.h"
#include "catalog/page_locators.h"

#include <QList>
#include <QStringList>

#include <optional>

class PreferredColors;
class UserPrices;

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
    static void raise_prices(QStringView product_id, int amount);  ///< the same number in every currency, both types
    static void reset_prices(QStringView product_id);              ///< to the factory's
    static bool reset_all_prices_to_factory();                     ///< and deletes the price file; false: not yet
    static std::optional<ProductPrices> get_factory_product_prices(QStringView product_id);

    static QStringList PREFERRED_LIGHT_COLORS();
    static QStringList PREFERRED_DARK_COLORS();
    static void set_preferred_colors(const QStringList& light, const QStringList& dark);

    // A file that is missing or makes no sense changes nothing when it is loaded. A save is false while the file lacks
    // a change of the user's.
    static void load_custom_prices();  ///< the file's, and the factory's where it has none
    static bool save_custom_prices(QString* reason = nullptr);
    static bool are_prices_saved();
    static void load_preferred_colors();
    static bool save_preferred_colors(QString* reason = nullptr);
    static bool are_preferred_colors_saved();

    /// Reads the files that could not be read, because another program held them, and keeps what was changed since. A
    /// save does the same. False while the prices are not yet the user's.
    static bool retry_unread_files();

private:
    static UserPrices& prices();
    static PreferredColors& colors();

    static const QList<CatalogProduct>& FACTORY_PRODUCTS();
    static const QStringList& FACTORY_LIGHT_COLORS();
    static const QStringList& FACTORY_DARK_COLORS();
};
