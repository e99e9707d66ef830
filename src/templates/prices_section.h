#pragma once

#include "templates/product_section.h"

#include "catalog/market.h"

class PriceBox;

/// Section for the price of a product in each market, in the currency of the market.
class PricesSection : public ProductSection {
public:
    explicit PricesSection(EditableProduct& product);

    void load() override;

private:
    QWidget* create_bulk_button(const QString& text, PriceType type, const QString& description);
    void change_all(const QString& description, const std::function<void()>& change);
    QWidget* create_market_group(const QString& market_code, const Market& market);

    OrderedMap<PriceBox*> prices_;
};
