#include "widgets/price_stepper.h"

#include "widgets/button.h"

#include <QHBoxLayout>
#include <QPushButton>

using namespace Qt::StringLiterals;

PriceStepper::PriceStepper(const QString& prices, int box_width) : amount_(new NumberBox(1, 100, 0, u"Price step"_s)) {
    amount_->setObjectName(u"PriceAdjustInput"_s);
    amount_->setFixedWidth(box_width);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(2);
    row->addWidget(create_button(u"fa5s.minus"_s, u"Lower "_s + prices, -1));
    row->addWidget(amount_);
    row->addWidget(create_button(u"fa5s.plus"_s, u"Raise "_s + prices, 1));
}

QWidget* PriceStepper::create_button(const QString& icon, const QString& name, int direction) {
    auto* const button = make_button(
        {.icon = icon, .icon_color = AppConfig::TEXT_COLOR, .object_name = u"ActionButton"_s, .name = name});
    button->setFixedSize(35, 35);
    connect(button, &QPushButton::clicked, this,
            [this, direction] { emit stepped(direction * amount_->whole_value()); });
    return button;
}
