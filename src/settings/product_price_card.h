#pragma once

#include "catalog/user_prices.h"

#include <QFrame>

class PriceBox;
class PriceStepper;

/// Card with the default and minimum prices of one product in each market.
class ProductPriceCard : public QFrame {
    Q_OBJECT

public:
    ProductPriceCard(const CatalogProduct& product, UserPrices& prices);

    const QString& product_id() const { return product_id_; }
    void load();  ///< shows the current prices
    void reset_step();

signals:
    void changed();  ///< emitted when the user has changed a price, before it is saved

private:
    struct Box {
        PriceType type;
        QString market;
        PriceBox* input;
    };

    QLayout* create_header(const QString& title);
    QWidget* create_price_row(const CatalogProduct& product, PriceType type);
    QWidget* create_price_box(const CatalogProduct& product, PriceType type, const QString& market);

    UserPrices& prices_;
    const QString product_id_;
    QList<Box> boxes_;
    PriceStepper* stepper_;
};
