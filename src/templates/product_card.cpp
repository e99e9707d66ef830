#include "templates/product_card.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "templates/background_color_section.h"
#include "templates/choice_section.h"
#include "templates/colors_section.h"
#include "templates/prices_section.h"
#include "templates/print_options_section.h"
#include "templates/sliding_panel.h"
#include "widgets/button.h"

#include <QCheckBox>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ProductCard::ProductCard(ProductEditing& product) : product_(product), panel_(new SlidingPanel) {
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
        product_.markets.set_all(is_checked);
        load();
        emit edited();
    });

    title_button_ = make_button({.text = product_.product().title,
                                 .icon = u"fa5s.chevron-right"_s,
                                 .icon_color = AppConfig::TEXT_COLOR,
                                 .look = u"ProductTitleButton"_s,
                                 .tooltip = u"Click to expand or collapse this section"_s});
    title_button_->setMinimumWidth(1);  // a long title is cut off where a small window ends
    connect(title_button_, &QPushButton::clicked, this, &ProductCard::toggle);

    auto* const header = new QFrame;
    header->setObjectName(u"ProductCardHeader"_s);
    header->setFixedHeight(70);
    auto* const row = new QHBoxLayout(header);
    row->setContentsMargins(15, 12, 15, 12);
    row->addWidget(all_markets_);
    row->addWidget(title_button_, 1);
    return header;
}

bool ProductCard::prepare() {
    if (!sections_.isEmpty()) return false;
    sections_.append(ChoiceSection::markets(product_));
    if (product_.group() == ProductGroup::garment) sections_.append(ChoiceSection::fit_types(product_));
    if (product_.group() == ProductGroup::accessory)
        sections_.append(new BackgroundColorSection(product_));
    else
        sections_.append(new ColorsSection(product_));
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
    title_button_->setText(u" %1 (%2)"_s.arg(product_.product().title).arg(product_.markets.chosen().size()));
}

void ProductCard::load_sections() {
    for (ProductSection* const section : sections_) section->load();
}

bool ProductCard::is_open() const { return panel_->is_open(); }

void ProductCard::toggle() {
    const bool opens = !is_open();
    title_button_->setIcon(
        get_cached_icon(opens ? u"fa5s.chevron-down"_s : u"fa5s.chevron-right"_s, AppConfig::TEXT_COLOR));
    if (!opens) return panel_->close();
    prepare();
    load_sections();
    panel_->open();
    emit opening();
}
