#include "settings/product_price_card.h"

#include "catalog/price.h"
#include "catalog/product_data.h"
#include "widgets/button.h"
#include "widgets/number_box.h"
#include "widgets/price_stepper.h"
#include "widgets/row_layout.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ProductPriceCard::ProductPriceCard(const CatalogProduct& product, UserPrices& prices)
    : prices_(prices), product_id_(product.id), stepper_(new PriceStepper(u"the prices of "_s + product.title, 60)) {
    setObjectName(u"ProductPriceCard"_s);
    setAccessibleName(product.title);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(15, 15, 15, 15);
    column->setSpacing(15);
    column->addLayout(create_header(product.title));
    column->addWidget(create_price_row(product, PriceType::default_));
    column->addWidget(create_price_row(product, PriceType::minimum));
}

QLayout* ProductPriceCard::create_header(const QString& title) {
    auto* const title_label = new QLabel(title);
    title_label->setObjectName(u"ProductPriceTitle"_s);
    auto* const reset = make_button({.text = u"Reset to Factory"_s,
                                     .icon = u"fa5s.undo"_s,
                                     .icon_color = AppConfig::TEXT_COLOR,
                                     .object_name = u"SecondaryActionButton"_s});
    connect(stepper_, &PriceStepper::stepped, this, [this](int amount) {
        prices_.adjust(product_id_, amount);
        load();
        emit changed();
    });
    connect(reset, &QPushButton::clicked, this, [this] {
        prices_.reset(product_id_);
        load();
        emit changed();
    });
    auto* const header = new RowLayout(8, RowLayout::Heading::first);
    for (QWidget* const part :
         {static_cast<QWidget*>(title_label), static_cast<QWidget*>(stepper_), static_cast<QWidget*>(reset)})
        header->addWidget(part);
    return header;
}

QWidget* ProductPriceCard::create_price_row(const CatalogProduct& product, PriceType type) {
    auto* const prices = new FlowLayout(nullptr, 0, 10, 10);
    for (const QString& market : product.markets) prices->addWidget(create_price_box(product, type, market));
    auto* const row = new QWidget;
    auto* const column = new QVBoxLayout(row);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(8);
    column->addWidget(
        new QLabel(type == PriceType::default_ ? u"<b>Default Prices</b>"_s : u"<b>Minimum Prices</b>"_s));
    column->addLayout(prices);
    return row;
}

QWidget* ProductPriceCard::create_price_box(const CatalogProduct& product, PriceType type, const QString& market_code) {
    const Market market = ProductData::ALL_MARKETS().value(market_code);
    const QString kind = type == PriceType::default_ ? u"default"_s : u"minimum"_s;
    auto* const input =
        new PriceBox(price::MAX_CATALOG_PRICE, u"%1, %2 price in %3"_s.arg(product.title, kind, market.country));
    input->setToolTip(market.country);
    input->setFixedWidth(85);
    connect(input, &PriceBox::valueChanged, this, [this, type, market_code](double price) {
        prices_.set(product_id_, type, market_code, price);
        emit changed();
    });
    boxes_.append({type, market_code, input});

    auto* const frame = new QFrame;
    frame->setObjectName(u"PriceInputContainer"_s);
    auto* const row = new QHBoxLayout(frame);
    row->setContentsMargins(8, 5, 8, 5);
    auto* const caption = new QLabel(market_code + u' ' + market.symbol);
    caption->setMinimumWidth(30);  // aligns the price boxes of different rows
    row->addWidget(caption);
    row->addWidget(input);
    return frame;
}

/// Updates only the boxes whose price has changed, because the user may be typing in one of the others.
void ProductPriceCard::load() {
    const ProductPrices prices = prices_.prices_for(product_id_);
    for (const Box& box : std::as_const(boxes_)) {
        const std::optional<double> stored = prices[box.type].find(box.market);
        if (!stored) continue;
        const double price = price::clamped(*stored, price::MAX_CATALOG_PRICE);
        const QSignalBlocker blocker(box.input);
        if (box.input->value() != price) box.input->setValue(price);
    }
}

void ProductPriceCard::reset_step() { stepper_->set_amount(1); }
