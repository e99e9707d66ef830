#include "templates/prices_section.h"

#include "catalog/product_data.h"
#include "foundation/app_config.h"
#include "templates/row_layout.h"
#include "widgets/button.h"
#include "widgets/price_spin_box.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QSpinBox>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

PricesSection::PricesSection(ProductEditing& product) : ProductSection(product), step_(new QSpinBox) {
    auto* const header = new RowLayout(5, RowLayout::Heading::first);
    header->addWidget(make_heading(u"Market Prices"_s, u"fa5s.dollar-sign"_s));
    for (const auto& [text, type] :
         {std::pair(u"Set Default"_s, PriceType::default_), std::pair(u"Set Minimum"_s, PriceType::minimum)}) {
        auto* const button = make_button({.text = text, .look = u"ActionButton"_s});
        connect(button, &QPushButton::clicked, this,
                [this, type = type] { edit([&] { product_.take_catalogue_prices(type); }); });
        header->addWidget(button);
    }
    header->addWidget(create_stepper());

    auto* const groups = new FlowLayout(nullptr, 0, 15, 15);
    for (const QString& market : product.prices.keys())
        groups->addWidget(create_market_group(market, ProductData::ALL_MARKETS().value(market)));
    rows()->addLayout(header);
    rows()->addLayout(groups);
}

QWidget* PricesSection::create_stepper() {
    set_up_number_box(*step_, u"PriceAdjustInput"_s, u"Price step"_s);
    step_->setRange(1, 100);
    step_->setFixedWidth(50);
    auto* const stepper = new QWidget;
    auto* const row = new QHBoxLayout(stepper);
    row->setContentsMargins(10, 0, 0, 0);
    row->setSpacing(2);
    row->addWidget(create_step_button(u"fa5s.minus"_s, u"Lower all prices"_s, -1));
    row->addWidget(step_);
    row->addWidget(create_step_button(u"fa5s.plus"_s, u"Raise all prices"_s, 1));
    return stepper;
}

QWidget* PricesSection::create_step_button(const QString& icon, const QString& name, int direction) {
    auto* const button =
        make_button({.icon = icon, .icon_color = AppConfig::TEXT_COLOR, .look = u"ActionButton"_s, .name = name});
    button->setFixedSize(35, 35);
    connect(button, &QPushButton::clicked, this,
            [this, direction] { edit([&] { product_.raise_prices(direction * step_->value()); }); });
    return button;
}

QWidget* PricesSection::create_market_group(const QString& market_code, const Market& market) {
    auto* const code = new QLabel(market_code);
    code->setObjectName(u"MarketCode"_s);
    auto* const symbol = new QLabel(market.symbol);
    symbol->setObjectName(u"CurrencySymbol"_s);
    auto* const price = new PriceSpinBox(ProductEditing::HIGHEST_PRICE);
    set_up_number_box(*price, u"PriceInput"_s, u"Price in "_s + market.country);
    price->setToolTip(market.country);
    connect(price, &PriceSpinBox::valueChanged, this,
            [this, market_code](double value) { edit([&] { product_.set_price(market_code, value); }); });
    prices_.set(market_code, price);

    auto* const group = new QFrame;
    group->setObjectName(u"PriceGroup"_s);
    group->setFixedWidth(140);
    auto* const row = new QHBoxLayout(group);
    row->setContentsMargins(10, 10, 10, 10);
    row->setSpacing(5);
    row->addWidget(code);
    row->addWidget(symbol);
    row->addWidget(price, 1);
    return group;
}

void PricesSection::load() {
    for (const auto& [market, price] : prices_) {
        const QSignalBlocker silence(price);
        price->setValue(product_.prices.value(market));
    }
}
