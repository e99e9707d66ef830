#include "templates/colors_section.h"

#include "catalog/product_data.h"
#include "foundation/app_config.h"
#include "templates/color_button.h"
#include "templates/row_layout.h"
#include "widgets/button.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ColorsSection::ColorsSection(ProductEditing& product) : ProductSection(product), stats_label_(new QLabel) {
    auto* const header = new RowLayout(5, RowLayout::Heading::first);
    header->addWidget(make_heading(u"Available Colors (%1)"_s.arg(product.product().colors.size()), u"fa5s.palette"_s));
    add_tool(*header, u"Dark"_s, [](Selection& colors) { colors.choose_only(ProductData::PREFERRED_DARK_COLORS()); });
    add_tool(*header, u"Light"_s, [](Selection& colors) { colors.choose_only(ProductData::PREFERRED_LIGHT_COLORS()); });
    add_tool(*header, u"Flip"_s, &Selection::flip);
    add_tool(*header, u"All"_s, [](Selection& colors) { colors.set_all(true); });
    add_tool(*header, u"None"_s, &Selection::choose_first);
    stats_label_->setObjectName(u"StatsLabel"_s);
    stats_label_->setContentsMargins(10, 0, 0, 0);
    header->addWidget(stats_label_);

    auto* const swatches = new FlowLayout(nullptr, 0, 10, 10);
    for (const QString& color : product.colors.offered()) {
        auto* const swatch = new ColorButton(25, ProductData::ALL_COLORS().value(color));
        swatch->setCheckable(true);
        swatch->setToolTip(color);
        swatch->setAccessibleName(color);
        connect(swatch, &ColorButton::clicked, this,
                [this, color](bool is_chosen) { edit([&] { product_.colors.set(color, is_chosen); }); });
        swatches->addWidget(swatch);
        swatches_.append(swatch);
    }
    rows()->addLayout(header);
    rows()->addLayout(swatches);
}

void ColorsSection::add_tool(RowLayout& row, const QString& text, const std::function<void(Selection&)>& choose) {
    auto* const button = make_button({.text = text, .look = u"ActionButton"_s});
    connect(button, &QPushButton::clicked, this, [this, choose] {
        Selection colors = product_.colors;
        choose(colors);
        if (colors != product_.colors) edit([&] { product_.colors = colors; });
    });
    row.addWidget(button);
}

void ColorsSection::load() {
    const Selection& colors = product_.colors;
    for (ColorButton* const swatch : swatches_) swatch->setChecked(colors.has(swatch->accessibleName()));
    const qsizetype selected = colors.chosen().size();
    stats_label_->setText(u"Selected: <font color='%1'>%2</font> &nbsp;&nbsp;Unselected: <font color='%3'>%4</font>"_s
                              .arg(AppConfig::SUCCESS_COLOR)
                              .arg(selected)
                              .arg(AppConfig::DANGER_COLOR)
                              .arg(colors.offered().size() - selected));
}
