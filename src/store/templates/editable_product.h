#pragma once

#include "catalog/user_prices.h"
#include "store/records/selection.h"
#include "store/records/template_record.h"

/// One product of a template while somebody changes it. It holds only what the catalogue offers, and what the template
/// lacks shows the value that it will get.
class ProductEditing {
public:
    static constexpr double HIGHEST_PRICE = 9999.99;
    static constexpr int LOWEST_PATTERN_SCALE = 5;  ///< percent

    ProductEditing(const CatalogProduct& product, const UserPrices& catalogue);  ///< as a new template has it

    const CatalogProduct& product() const { return product_; }

    void read(const ProductSettings& settings);
    Json json() const;

    void set_price(const QString& market, double price);
    void take_catalogue_prices(PriceType type);
    void raise_prices(int amount);  ///< the same number in every currency

    /// Drinkware knows three kinds of design, of which one can be on: duplicate_design, dual_design, pattern_enabled.
    void set_design(bool PrintOptions::*kind, bool is_on);
    void set_print_on_back(bool is_on);

    Selection markets;
    Selection fit_types;
    Selection colors;
    QString background_color;  ///< "#rrggbb"
    MarketPrices prices;       ///< also of markets that aren't chosen
    PrintOptions print_options;

private:
    const CatalogProduct& product_;
    const UserPrices& catalogue_;
};
