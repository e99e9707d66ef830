/*
 * Shows a price card for each product and saves changed prices after a pause. Both the cards and
 * the stepper in the header change the shared UserPrices object, then start save_timer_, which
 * calls save(). Whenever prices change other than through a card, load() has to follow so that the
 * cards show the current values.
 */
#include "settings/default_prices_block.h"

#include "settings/price_scroll_area.h"
#include "settings/product_price_card.h"
#include "settings/save_status.h"
#include "widgets/button.h"
#include "widgets/confirm_dialog.h"
#include "widgets/price_stepper.h"

#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int MIN_AREA_HEIGHT = 200;

}  // namespace

// create_cards() runs in the initializer list and uses prices_, cards_ and save_timer_, so these
// must stay declared before area_.
DefaultPricesBlock::DefaultPricesBlock(QSettings& settings, UserPrices& prices)
    : SettingsBlock(settings, {.icon = u"fa5s.dollar-sign"_s, .title = u"Default Price Management"_s, .icon_size = 20},
                    QSize(0, 0), 15),
      prices_(prices),
      area_(create_cards()),
      status_(new SaveStatus(u"prices"_s)) {
    save_timer_.setSingleShot(true);
    save_timer_.setInterval(1s);
    connect(&save_timer_, &QTimer::timeout, this, &DefaultPricesBlock::save);

    auto* const stepper = new PriceStepper(u"all prices"_s, 60);
    connect(stepper, &PriceStepper::stepped, this, &DefaultPricesBlock::adjust_all);
    header()->addWidget(stepper);

    auto* const reset = make_button({.text = u"Reset All Product Prices to Factory Defaults"_s,
                                     .icon = u"fa5s.history"_s,
                                     .object_name = u"DangerButton"_s});
    connect(reset, &QPushButton::clicked, this, &DefaultPricesBlock::reset_all);

    rows()->setContentsMargins(20, 15, 20, 20);
    rows()->addWidget(status_);
    rows()->addWidget(area_);
    rows()->addWidget(reset, 0, Qt::AlignHCenter);
}

PriceScrollArea* DefaultPricesBlock::create_cards() {
    auto* const content = new QWidget;
    auto* const column = new QVBoxLayout(content);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(15);
    for (const CatalogProduct& product : prices_.products()) {
        auto* const card = new ProductPriceCard(product, prices_);
        // Selects the overload of start() without an argument, which restarts the full interval.
        // Changes at 0 and 0.6 seconds therefore lead to one save at 1.6 seconds.
        connect(card, &ProductPriceCard::changed, &save_timer_, qOverload<>(&QTimer::start));
        column->addWidget(card);
        cards_.append(card);
    }
    auto* const area = new PriceScrollArea(content);
    area->setFixedHeight(MIN_AREA_HEIGHT);
    return area;
}

void DefaultPricesBlock::load() {
    prices_.retry_load();
    for (ProductPriceCard* const card : std::as_const(cards_)) card->load();
    // Clears an old error only once nothing is left to save. save() also ends up here, and its
    // error message must survive if the prices are still unsaved.
    if (prices_.are_saved()) status_->show_failure({});
}

/// Makes the block as high as the tab, if that is high enough, so that its buttons stay visible while products scroll.
void DefaultPricesBlock::fit(int height) {
    // The area has a fixed height, so its minimum height is its current height, and the difference
    // is what the other rows need. If the rows need 520 with an area of 320, the others take 200:
    // a tab of 700 gives the area 500, while a tab of 350 would leave 150 and is raised to
    // MIN_AREA_HEIGHT.
    const int other_height = rows()->minimumSize().height() - area_->minimumHeight();
    area_->setFixedHeight(std::max(height - other_height, MIN_AREA_HEIGHT));
}

// Changes the prices directly rather than through the cards, so the cards are reloaded and the
// timer is started by hand.
void DefaultPricesBlock::adjust_all(int amount) {
    for (const ProductPriceCard* const card : std::as_const(cards_)) prices_.adjust(card->product_id(), amount);
    load();
    save_timer_.start();
}

void DefaultPricesBlock::reset_all() {
    const QString question =
        u"Are you sure you want to reset all prices for all products to their original factory defaults?\n"
        "This action cannot be undone."_s;
    if (!ConfirmDialog::ask(this, u"Confirm Reset All Prices"_s, question)) return;
    // The reset reports whether it succeeded. If not, the timer makes save() try again a second
    // later and show the reason if that fails too.
    if (!prices_.reset_all()) save_timer_.start();
    load();
    for (ProductPriceCard* const card : std::as_const(cards_)) card->reset_step();
}

/// Saves changed prices. Called a second after the last change. By then, there may be nothing left to save, for example
/// because a backup has already saved the prices or a restore has replaced them.
void DefaultPricesBlock::save() {
    QString reason;
    // The order matters: are_saved() is asked first, so nothing is written if there are no pending
    // changes.
    if (!prices_.are_saved() && !prices_.save(&reason)) status_->show_failure(reason);
    load();
}
