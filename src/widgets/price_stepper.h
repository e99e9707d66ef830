#pragma once

#include "widgets/number_box.h"

/// Number field between a minus and a plus button, which lower or raise a group of prices by the entered number.
class PriceStepper : public QWidget {
    Q_OBJECT

public:
    /// `prices` names the prices in the buttons' tooltips and for screen readers, for example "all prices".
    PriceStepper(const QString& prices, int box_width);

    void set_amount(int amount) { amount_->setValue(amount); }

signals:
    /// Emitted on a button click. `amount` is the number to add to each price, in whole units of the price's currency.
    /// The minus button emits a negative amount.
    void stepped(int amount);

private:
    QWidget* create_button(const QString& icon, const QString& name, int direction);

    NumberBox* amount_;
};
