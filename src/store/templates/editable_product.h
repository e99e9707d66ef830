#pragma once

#include "catalog/user_prices.h"
#include "store/records/selection.h"
#include "store/records/template_record.h"

/// Settings of one product in a template that is being edited. Only markets, fit types and colors in the catalog can be
/// chosen. If the template lacks these, none is chosen; other missing settings get default values.
class EditableProduct {
public:
    static constexpr double MAX_PRICE = 9999.99;
    static constexpr int MIN_PATTERN_SCALE = 5;  ///< in percent

    /// Starts with the values of a new template.
    EditableProduct(const CatalogProduct& product, const UserPrices& catalog_prices);

    const CatalogProduct& product() const { return product_; }

    void read(const ProductSettings& settings);
    Json json() const;

    void set_price(const QString& market, double price);
    void use_catalog_prices(PriceType type);
    void adjust_prices(int amount);  ///< adds `amount` to the prices in every currency

    /// Switches one of the three designs for drinkware on or off: duplicate_design, dual_design or pattern_enabled.
    /// Switching one on switches the others off.
    void set_drinkware_design(bool PrintOptions::*kind, bool is_on);
    void set_print_on_back(bool is_on);

    Selection markets;
    Selection fit_types;
    Selection colors;
    QString background_color;  ///< in the form "#rrggbb"; used only if the product has a background color
    MarketPrices prices;       ///< prices in all of the product's markets, whether chosen or not
    PrintOptions print_options;

private:
    const CatalogProduct& product_;
    const UserPrices& catalog_prices_;
};
