/*
 * Builds the card of one product: a header that is always visible, and sections that are created
 * later, by prepare() or when the card first opens. Controls and sections share one
 * EditableProduct, which the card references but doesn't own. An edit in a section refreshes the
 * header and is then passed on as the card's own edited(). The check box in the header instead
 * changes the product directly and reloads the header and the sections on display. Sections of a
 * collapsed card may be outdated, so set_open() loads them before the panel opens.
 */
#include "templates/product_card.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "templates/background_color_section.h"
#include "templates/change_summaries.h"
#include "templates/choice_section.h"
#include "templates/colors_section.h"
#include "templates/prices_section.h"
#include "templates/print_options_section.h"
#include "templates/sliding_panel.h"
#include "widgets/button.h"
#include "widgets/double_click.h"

#include <QCheckBox>
#include <QEvent>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
const QString TOGGLE_TOOLTIP = u"Click to expand or collapse this section"_s;
}  // namespace

ProductCard::ProductCard(EditableProduct& product, const PreferredColors& preferred_colors)
    : product_(product), preferred_colors_(preferred_colors), panel_(new SlidingPanel) {
    setObjectName(u"ProductCard"_s);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(create_header());
    column->addWidget(panel_);
    load_header();
}

QWidget* ProductCard::create_header() {
    const QString description = u"Select/Deselect all markets for "_s + product_.product().title;
    all_markets_ = new QCheckBox;
    all_markets_->setObjectName(u"ProductHeaderCheckbox"_s);
    all_markets_->setToolTip(description);
    all_markets_->setAccessibleName(description);
    // clicked(), unlike toggled(), isn't emitted by setChecked(), so load_header() doesn't lead
    // back here.
    connect(all_markets_, &QCheckBox::clicked, this, [this](bool is_checked) {
        // A copy, since set_all() changes product_ and the summary compares both states.
        const EditableProduct before = product_;
        product_.markets.set_all(is_checked);
        load();
        emit edited(change_summaries::markets(before, product_));
    });

    title_button_ = make_button({.text = product_.product().title,
                                 .icon = u"fa5s.chevron-right"_s,
                                 .icon_color = AppConfig::TEXT_COLOR,
                                 .object_name = u"ProductTitleButton"_s,
                                 .tooltip = TOGGLE_TOOLTIP});
    title_button_->setMinimumWidth(1);  // lets the button shrink in a small window; show_title() shortens the text
    title_button_->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Expanding);
    ignore_double_click(title_button_);
    title_button_->installEventFilter(this);
    connect(title_button_, &QPushButton::clicked, this, &ProductCard::toggle);

    auto* const header = new QFrame;
    header->setObjectName(u"ProductCardHeader"_s);
    header->setFixedHeight(70);
    auto* const row = new QHBoxLayout(header);
    row->setContentsMargins(15, 0, 15, 0);
    row->addWidget(all_markets_);
    row->addWidget(title_button_, 1);
    color_notice_ = new QLabel(u"No color selected: the marketplace's defaults will be used."_s);
    color_notice_->setObjectName(u"ColorNotice"_s);
    color_notice_->setWordWrap(true);
    // While the notice is hidden, the title gets its share of the width too.
    row->addWidget(color_notice_, 1);
    return header;
}

bool ProductCard::prepare() {
    // Returning false lets TemplateEditor::prepare_next_card() go on to the next card, so a timer
    // tick builds one card at most.
    if (!sections_.isEmpty()) return false;
    sections_.append(ChoiceSection::markets(product_));
    if (product_.product().prints_on_back()) sections_.append(ChoiceSection::fit_types(product_));
    if (product_.product().has_background_color())
        sections_.append(new BackgroundColorSection(product_));
    else
        sections_.append(new ColorsSection(product_, preferred_colors_));
    sections_.append(new PricesSection(product_));
    sections_.append(new PrintOptionsSection(product_));

    auto* const content = new QWidget;
    auto* const column = new QVBoxLayout(content);
    column->setContentsMargins(20, 15, 20, 20);
    column->setSpacing(15);
    for (ProductSection* const section : sections_) {
        column->addWidget(section);
        // Connected first, so the header is up to date when edited() reaches the editor.
        connect(section, &ProductSection::edited, this, &ProductCard::load_header);
        connect(section, &ProductSection::edited, this, &ProductCard::edited);
    }
    panel_->set_content(content);
    // Must follow set_content(), since Qt links only widgets of the same window in the tab order.
    put_into_tab_order(*content);
    return true;
}

/// Puts the card's controls right after its title in the tab order. By default, the order is that of creation, so Tab
/// would visit the titles of the following cards first.
void ProductCard::put_into_tab_order(const QWidget& content) {
    QWidget* before = title_button_;
    for (QWidget* const control : content.findChildren<QWidget*>()) {
        // Skips a control with a focus proxy, because it hands its focus to another widget.
        if (!(control->focusPolicy() & Qt::TabFocus) || control->focusProxy()) continue;
        setTabOrder(before, control);
        before = control;
    }
}

void ProductCard::load() {
    load_header();
    // Hidden sections can wait, because set_open() loads them. isVisible() would also be false
    // while only a parent is hidden.
    if (!panel_->isHidden()) load_sections();  // a closing panel still shows them
}

void ProductCard::load_header() {
    all_markets_->setChecked(product_.markets.has_all());
    // A product that offers no colors counts as having them, so the notice appears only if colors
    // are offered, none is chosen and at least one market is.
    const bool has_colors = product_.colors.offered().isEmpty() || !product_.colors.chosen().isEmpty();
    color_notice_->setVisible(!has_colors && !product_.markets.chosen().isEmpty());
    show_title();
}

/// Shows the title and the number of selected markets. If there isn't enough space for both, shortens the title and
/// shows it in full in the tooltip.
void ProductCard::show_title() {
    const QString& title = product_.product().title;
    const QString count = u" (%1)"_s.arg(product_.markets.chosen().size());
    // The full text must be set first, since sizeHint() measures the current text.
    title_button_->setText(u' ' + title + count);
    const int excess_width = title_button_->sizeHint().width() - title_button_->width();
    title_button_->setAccessibleName(excess_width > 0 ? title + count : QString());
    title_button_->setToolTip(excess_width > 0 ? title + u'\n' + TOGGLE_TOOLTIP : TOGGLE_TOOLTIP);
    if (excess_width <= 0) return;
    const QFontMetrics metrics = title_button_->fontMetrics();
    // If the full text needs 300 pixels, the button has 240 and the title alone takes 200, the
    // title is cut to 200 - 60 = 140 pixels and the count stays whole.
    const int available_width = metrics.horizontalAdvance(title) - excess_width;
    title_button_->setText(u' ' + metrics.elidedText(title, Qt::ElideRight, available_width) + count);
}

bool ProductCard::eventFilter(QObject* watched, QEvent* event) {
    if (watched == title_button_ && event->type() == QEvent::Resize) show_title();
    return QFrame::eventFilter(watched, event);
}

void ProductCard::load_sections() {
    for (ProductSection* const section : sections_) section->load();
}

bool ProductCard::is_open() const { return panel_->is_open(); }

void ProductCard::set_open(bool expanded) {
    // is_open() is already false while the panel closes, so a click during the animation opens the
    // card again.
    if (expanded == is_open()) return;
    title_button_->setIcon(
        get_cached_icon(expanded ? u"fa5s.chevron-down"_s : u"fa5s.chevron-right"_s, AppConfig::TEXT_COLOR));
    if (!expanded) {
        panel_->close();
        return;
    }
    prepare();
    // open() measures the content for its animation, so the sections must exist and show current
    // values by then.
    load_sections();
    panel_->open();
}

void ProductCard::toggle() {
    set_open(!is_open());
    if (is_open()) emit opened_by_user();
}
