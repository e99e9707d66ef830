/*
 * Builds the start page once, with its title, two navigation buttons and a scroll area holding
 * four reusable promotion tiles, and refills the tiles when promotions arrive. on_visited() starts
 * a background fetch, whose result goes to update_dashboard() if it is a JSON array. The scroll
 * area stays hidden until at least one tile has something to show. A failed fetch changes nothing
 * on the page, so promotions from an earlier fetch stay visible.
 */
#include "dashboard/dashboard_page.h"

#include "dashboard/even_rows.h"
#include "dashboard/promo_tile.h"
#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/endpoints.h"
#include "services/promotions.h"
#include "widgets/button.h"
#include "widgets/row_layout.h"

#include <QLabel>
#include <QPushButton>
#include <QScrollArea>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// The selectors match object names set in code, so a name must change in both places. The rules
// also reach into the tiles: PromoTile names itself PromoBlock, and its link button borrows
// PrimaryActionButton.
constexpr char16_t STYLE[] =
    uR"(
    #PromoBlocks, QScrollArea { background: transparent; border: none; }
    QFrame#PromoBlock, QFrame#ActionsPanel { background-color: @DARK_TWO; border-radius: 12px;
        border: 1px solid @DARK_THREE; }
    QFrame#PromoBlock:hover { background-color: @DARK_THREE; border: 1px solid @PRIMARY_COLOR; }
    QLabel#PageTitle { color: @TEXT_COLOR; font-size: 20pt; font-weight: bold; }
    QPushButton#PrimaryActionButton { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; padding: 12px 24px;
        font-size: 11pt; font-weight: bold; border: none; border-radius: 8px; }
    QPushButton#PrimaryActionButton:hover { background-color: @PRIMARY_LIGHT; }
    QPushButton#SecondaryActionButton { background-color: transparent; color: @TEXT_COLOR;
        border: 1px solid @DARK_THREE; padding: 12px 24px; font-size: 11pt; font-weight: bold; border-radius: 8px; }
    QPushButton#SecondaryActionButton:hover { background-color: @DARK_THREE; border-color: @PRIMARY_LIGHT; }
)";

}  // namespace

DashboardPage::DashboardPage(const Navigation& navigation, QWidget* parent) : Page(parent) {
    setObjectName(u"DashboardPage"_s);
    auto* const title = new QLabel(u"Dashboard"_s);
    title->setObjectName(u"PageTitle"_s);
    auto* const title_row = new QHBoxLayout;
    title_row->setSpacing(15);
    title_row->addWidget(new QLabel);  // empty label that indents the title by the spacing of the row
    title_row->addWidget(title);
    title_row->addStretch();
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(30, 25, 30, 25);
    column->setSpacing(25);
    column->addLayout(title_row);
    // Places the buttons above the promotions. Otherwise, they would move once the promotions have loaded, perhaps just
    // as the user clicks.
    column->addWidget(create_actions_panel(navigation));
    // Once the area is visible, its stretch factor of 1 wins the spare height over the plain
    // stretch below. While it is hidden, that stretch takes the height and keeps the buttons at
    // the top.
    column->addWidget(create_promo_blocks(), 1);
    column->addStretch();
    setStyleSheet(AppConfig::style(STYLE));
}

QWidget* DashboardPage::create_promo_blocks() {
    auto* const content = new QWidget;
    content->setObjectName(u"PromoBlocks"_s);
    // At most two tiles share a row, 25 pixels apart. Hidden tiles take no space, so three
    // promotions give a row of two and a row of one that spans the full width.
    auto* const rows = new EvenRows(25, 2);
    content->setLayout(rows);
    for (PromoTile*& tile : promo_blocks_) {
        tile = new PromoTile;
        rows->addWidget(tile);
    }
    blocks_ = new QScrollArea;
    blocks_->setWidgetResizable(true);
    blocks_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    blocks_->setFocusPolicy(Qt::ClickFocus);  // the Tab key skips this area, because its focus would be invisible
    blocks_->setWidget(content);
    // New tiles are not hidden themselves. Without this, four empty frames would show until the
    // first answer, or for good if no fetch succeeds.
    blocks_->hide();
    return blocks_;
}

QFrame* DashboardPage::create_actions_panel(const Navigation& navigation) {
    QPushButton* const upload = make_button({.text = u" Start New Upload"_s, .object_name = u"PrimaryActionButton"_s});
    QPushButton* const templates =
        make_button({.text = u" Manage Templates"_s, .object_name = u"SecondaryActionButton"_s});
    // The lambdas copy `navigation`, because the reference passed to the constructor may no longer
    // be valid when a button is clicked.
    connect(upload, &QPushButton::clicked, this, [navigation] { navigation.to_uploader(); });
    connect(templates, &QPushButton::clicked, this, [navigation] { navigation.to_templates(); });
    auto* const panel = new QFrame;
    panel->setObjectName(u"ActionsPanel"_s);
    auto* const margins = new QVBoxLayout(panel);
    margins->setContentsMargins(35, 30, 35, 30);
    auto* const row = new RowLayout(15);
    row->addWidget(upload);
    row->addWidget(templates);
    margins->addLayout(row);
    return panel;
}

void DashboardPage::on_visited() { fetch_promo_async(); }

void DashboardPage::fetch_promo_async() {
    if (endpoints::vendor().isEmpty()) return;
    run_in_background(
        pools::files(), this, [](const TaskControl& control) { return promotions::fetch_promotions(control.stop); },
        [this](const Json& promos) {
            // update_dashboard() indexes the value by position, so anything but an array must be
            // stopped here. The elements need no check, because PromoTile copes with those that
            // aren't objects.
            if (promos.is_array())
                update_dashboard(promos);
            else
                console::print(u"Promo fetch failed (server error or invalid data)"_s);
        });
}

void DashboardPage::update_dashboard(const Json& promos) {
    // Visits all four tiles even if there are fewer promotions: with two, tiles 2 and 3 receive a
    // null value, which clears and hides them. Promotions after the fourth are ignored.
    for (std::size_t i = 0; i < promo_blocks_.size(); ++i)
        promo_blocks_.at(i)->show_promo(i < promos.size() ? promos[i] : Json());
    // Asks for isHidden() and not isVisible(), because a tile inside a hidden area is never
    // visible. The area would then never appear.
    blocks_->setVisible(std::ranges::any_of(promo_blocks_, [](const PromoTile* tile) { return !tile->isHidden(); }));
}
