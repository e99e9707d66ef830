#pragma once

#include "catalog/user_prices.h"
#include "settings/settings_block.h"

#include <QTimer>

class PriceScrollArea;
class ProductPriceCard;
class SaveStatus;

/// Settings block with the default and minimum prices of all products in each market. Changes are saved after a short
/// delay, a reset of all prices immediately.
class DefaultPricesBlock : public SettingsBlock {
    Q_OBJECT

public:
    DefaultPricesBlock(QSettings& settings, UserPrices& prices);

    void load() override;
    void fit(int height) override;

private:
    PriceScrollArea* create_cards();
    void adjust_all(int amount);
    void reset_all();
    void save();

    UserPrices& prices_;
    QList<ProductPriceCard*> cards_;
    QTimer save_timer_;
    PriceScrollArea* area_;
    SaveStatus* status_;
};
