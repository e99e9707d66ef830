#include "templates/choice_section.h"

#include "catalog/product_data.h"
#include "templates/row_layout.h"

#include <QCheckBox>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ChoiceSection* ChoiceSection::markets(ProductEditing& product) {
    QStringList domains;
    for (const QString& market : product.markets.offered())
        domains.append(ProductData::ALL_MARKETS().value(market).domain);
    return new ChoiceSection(product, {u"Markets"_s, &ProductEditing::markets, &Selection::set, domains});
}

ChoiceSection* ChoiceSection::fit_types(ProductEditing& product) {
    return new ChoiceSection(product, {u"Fit Types"_s, &ProductEditing::fit_types, &Selection::set_keeping_one,
                                       product.fit_types.offered()});
}

ChoiceSection::ChoiceSection(ProductEditing& product, const Choice& choice)
    : ProductSection(product), selection_(choice.selection) {
    auto* const row = new RowLayout(15);
    row->addWidget(make_heading(choice.heading));
    for (const QString& text : choice.texts) {
        const QString item = (product.*selection_).offered().at(boxes_.size());
        boxes_.append(make_check_box(text));
        row->addWidget(boxes_.last());
        connect(boxes_.last(), &QCheckBox::clicked, this, [this, item, choice](bool is_chosen) {
            edit([&] { (product_.*choice.selection.*choice.choose)(item, is_chosen); });
        });
    }
    rows()->addLayout(row);
}

void ChoiceSection::load() {
    for (qsizetype i = 0; i < boxes_.size(); ++i)
        boxes_[i]->setChecked((product_.*selection_).has((product_.*selection_).offered().at(i)));
}
