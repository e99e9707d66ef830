#include "templates/prices_section.h"

#include "catalog/product_data.h"
#include "templates/change_summaries.h"
#include "widgets/button.h"
#include "widgets/number_box.h"
#include "widgets/price_stepper.h"
#include "widgets/row_layout.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

PricesSection::PricesSection(EditableProduct& product) : ProductSection(product) {
    auto* const header = new RowLayout(8, RowLayout::Heading::first);
    header->addWidget(make_heading(u"Market Prices"_s, u"fa5s.dollar-sign"_s));
    header->addWidget(create_bulk_button(u"Set Default"_s, PriceType::default_, u"set to the default"_s));
    header->addWidget(create_bulk_button(u"Set Minimum"_s, PriceType::minimum, u"set to the minimum"_s));
    auto* const stepper = new PriceStepper(u"all prices"_s, 50);
    connect(stepper, &PriceStepper::stepped, this, [this](int amount) {
        const QString description = (amount > 0 ? u"raised by %1"_s : u"lowered by %1"_s).arg(std::abs(amount));
        change_all(description, [&] { product_.adjust_prices(amount); });
    });
    header->addWidget(stepper);

    auto* const groups = new FlowLayout(nullptr, 0, 15, 15);
    for (const QString& market : product.prices.keys())
        groups->addWidget(create_market_group(market, ProductData::ALL_MARKETS().value(market)));
    rows()->addLayout(header);
    rows()->addLayout(groups);
}

QWidget* PricesSection::create_bulk_button(const QString& text, PriceType type, const QString& description) {
    auto* const button = make_button({.text = text, .object_name = u"ActionButton"_s});
    connect(button, &QPushButton::clicked, this,
            [this, type, description] { change_all(description, [&] { product_.use_catalog_prices(type); }); });
    return button;
}

void PricesSection::change_all(const QString& description, const std::function<void()>& change) {
    edit(change, [&description](const EditableProduct& before, const EditableProduct& now) {
        return change_summaries::prices(before, now, description);
    });
}

QWidget* PricesSection::create_market_group(const QString& market_code, const Market& market) {
    auto* const code = new QLabel(market_code);
    code->setObjectName(u"MarketCode"_s);
    auto* const symbol = new QLabel(market.symbol);
    symbol->setObjectName(u"CurrencySymbol"_s);
    auto* const price = new PriceBox(EditableProduct::MAX_PRICE, u"Price in "_s + market.country);
    price->setObjectName(u"PriceInput"_s);
    price->setToolTip(market.country);
    connect(price, &PriceBox::valueChanged, this,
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
