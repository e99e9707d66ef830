#pragma once

#include "widgets/number_box.h"

/// Raises or lowers a group of prices: a whole amount between a minus and a plus button.
class PriceStepper : public QWidget {
    Q_OBJECT

public:
    /// The prices as screen readers name them: "all prices".
    PriceStepper(const QString& prices, int box_width);

    void set_amount(int amount) { amount_->setValue(amount); }

signals:
    void stepped(int amount);  ///< below zero to lower the prices

private:
    QWidget* create_button(const QString& icon, const QString& name, int direction);

    NumberBox* amount_;
};
