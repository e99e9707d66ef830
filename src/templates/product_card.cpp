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
const QString HINT = u"Click to expand or collapse this section"_s;
}  // namespace

ProductCard::ProductCard(ProductEditing& product, const PreferredColors& preferred_colors)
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
    const QString hint = u"Select/Deselect all markets for "_s + product_.product().title;
    all_markets_ = new QCheckBox;
    all_markets_->setObjectName(u"ProductHeaderCheckbox"_s);
    all_markets_->setToolTip(hint);
    all_markets_->setAccessibleName(hint);
    connect(all_markets_, &QCheckBox::clicked, this, [this](bool is_checked) {
        const ProductEditing before = product_;
        product_.markets.set_all(is_checked);
        load();
        emit edited(change_texts::markets(before, product_));
    });

    title_button_ = make_button({.text = product_.product().title,
                                 .icon = u"fa5s.chevron-right"_s,
                                 .icon_color = AppConfig::TEXT_COLOR,
                                 .look = u"ProductTitleButton"_s,
                                 .tooltip = HINT});
    title_button_->setMinimumWidth(1);  // a small window cuts a long title
    title_button_->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Expanding);
    take_double_click_as_one(title_button_);
    title_button_->installEventFilter(this);
    connect(title_button_, &QPushButton::clicked, this, &ProductCard::toggle);

    auto* const header = new QFrame;
    header->setObjectName(u"ProductCardHeader"_s);
    header->setFixedHeight(70);
    auto* const row = new QHBoxLayout(header);
    row->setContentsMargins(15, 0, 15, 0);
    row->addWidget(all_markets_);
    row->addWidget(title_button_, 1);
    color_notice_ = new QLabel(u"No color chosen: the marketplace's own go online."_s);
    color_notice_->setObjectName(u"ColorNotice"_s);
    color_notice_->setWordWrap(true);
    row->addWidget(color_notice_, 1);
    return header;
}

bool ProductCard::prepare() {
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
        connect(section, &ProductSection::edited, this, &ProductCard::load_header);
        connect(section, &ProductSection::edited, this, &ProductCard::edited);
    }
    panel_->set_content(content);
    put_into_tab_order(*content);
    return true;
}

/// Tab goes from the title into the open card. Qt's own order is that in which things were made: the titles of all
/// other cards would come first.
void ProductCard::put_into_tab_order(const QWidget& content) {
    QWidget* before = title_button_;
    for (QWidget* const stop : content.findChildren<QWidget*>()) {
        if (!(stop->focusPolicy() & Qt::TabFocus) || stop->focusProxy()) continue;
        setTabOrder(before, stop);
        before = stop;
    }
}

void ProductCard::load() {
    load_header();
    if (is_open()) load_sections();
}

void ProductCard::load_header() {
    all_markets_->setChecked(product_.markets.has_all());
    const bool has_colors = product_.colors.offered().isEmpty() || !product_.colors.chosen().isEmpty();
    color_notice_->setVisible(!has_colors && !product_.markets.chosen().isEmpty());
    show_title();
}

/// A title that doesn't fit ends in "…" before its number of markets, and is whole in the tooltip.
void ProductCard::show_title() {
    const QString& title = product_.product().title;
    const QString count = u" (%1)"_s.arg(product_.markets.chosen().size());
    title_button_->setText(u' ' + title + count);
    const int missing = title_button_->sizeHint().width() - title_button_->width();
    title_button_->setAccessibleName(missing > 0 ? title + count : QString());
    title_button_->setToolTip(missing > 0 ? title + u'\n' + HINT : HINT);
    if (missing <= 0) return;
    const QFontMetrics metrics = title_button_->fontMetrics();
    const int room = metrics.horizontalAdvance(title) - missing;
    title_button_->setText(u' ' + metrics.elidedText(title, Qt::ElideRight, room) + count);
}

bool ProductCard::eventFilter(QObject* watched, QEvent* event) {
    if (watched == title_button_ && event->type() == QEvent::Resize) show_title();
    return QFrame::eventFilter(watched, event);
}

void ProductCard::load_sections() {
    for (ProductSection* const section : sections_) section->load();
}

bool ProductCard::is_open() const { return panel_->is_open(); }

void ProductCard::set_open(bool opens) {
    if (opens == is_open()) return;
    title_button_->setIcon(
        get_cached_icon(opens ? u"fa5s.chevron-down"_s : u"fa5s.chevron-right"_s, AppConfig::TEXT_COLOR));
    if (!opens) return panel_->close();
    prepare();
    load_sections();
    panel_->open();
}

void ProductCard::toggle() {
    set_open(!is_open());
    if (is_open()) emit opening();
}
