#pragma once

#include "templates/product_section.h"

#include "catalog/market.h"

class PriceBox;

/// What a product costs in each market, in its own currency.
class PricesSection : public ProductSection {
public:
    explicit PricesSection(ProductEditing& product);

    void load() override;

private:
    QWidget* create_setter(const QString& text, PriceType type, const QString& how);
    void change_all(const QString& how, const std::function<void()>& change);
    QWidget* create_market_group(const QString& market_code, const Market& market);

    OrderedMap<PriceBox*> prices_;
};
