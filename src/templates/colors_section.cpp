#include "templates/colors_section.h"

#include "templates/change_summaries.h"
#include "widgets/button.h"
#include "widgets/color_grid.h"
#include "widgets/row_layout.h"

#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ColorsSection::ColorsSection(EditableProduct& product, const PreferredColors& preferred)
    : ProductSection(product), swatches_(new ColorGrid(product.colors.offered(), 25, 10)) {
    auto* const header = new RowLayout(8, RowLayout::Heading::first);
    header->addWidget(make_heading(u"Available Colors (%1)"_s.arg(product.product().colors.size()), u"fa5s.palette"_s));
    add_bulk_button(*header, u"Dark"_s,
                    [&preferred](Selection& colors) { colors.choose_only(preferred.lists().dark); });
    add_bulk_button(*header, u"Light"_s,
                    [&preferred](Selection& colors) { colors.choose_only(preferred.lists().light); });
    add_bulk_button(*header, u"Flip"_s, &Selection::flip);
    add_bulk_button(*header, u"All"_s, [](Selection& colors) { colors.set_all(true); });
    add_bulk_button(*header, u"None"_s, &Selection::choose_first);
    header->addWidget(swatches_->stats_label());
    connect(swatches_, &ColorGrid::clicked, this,
            [this](const QString& color, bool is_chosen) { edit([&] { product_.colors.set(color, is_chosen); }); });
    rows()->addLayout(header);
    rows()->addWidget(swatches_);
}

void ColorsSection::add_bulk_button(RowLayout& row, const QString& text,
                                    const std::function<void(Selection&)>& choose) {
    auto* const button = make_button({.text = text, .object_name = u"ActionButton"_s});
    connect(button, &QPushButton::clicked, this, [this, choose] {
        Selection colors = product_.colors;
        choose(colors);
        if (colors != product_.colors) edit([&] { product_.colors = colors; }, &change_summaries::colors);
    });
    row.addWidget(button);
}

void ColorsSection::load() { swatches_->show_chosen(product_.colors.chosen()); }
