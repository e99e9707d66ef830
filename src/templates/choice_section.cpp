#include "templates/choice_section.h"

#include "catalog/product_data.h"
#include "widgets/row_layout.h"

#include <QCheckBox>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ChoiceSection* ChoiceSection::markets(EditableProduct& product) {
    QStringList domains;
    for (const QString& market : product.markets.offered())
        domains.append(ProductData::ALL_MARKETS().value(market).domain);
    return new ChoiceSection(product, {u"Markets"_s, &EditableProduct::markets, false, domains});
}

ChoiceSection* ChoiceSection::fit_types(EditableProduct& product) {
    return new ChoiceSection(product, {u"Fit Types"_s, &EditableProduct::fit_types, true, product.fit_types.offered()});
}

ChoiceSection::ChoiceSection(EditableProduct& product, const Choice& choice)
    : ProductSection(product), selection_(product.*choice.selection) {
    auto* const row = new RowLayout(15);
    row->addWidget(make_heading(choice.heading));
    for (const QString& text : choice.texts) {
        const QString item = selection_.offered().at(boxes_.size());
        boxes_.append(make_check_box(text));
        row->addWidget(boxes_.last());
        connect(boxes_.last(), &QCheckBox::clicked, this, [this, item, keeps_one = choice.keeps_one](bool is_chosen) {
            edit([&] {
                if (keeps_one)
                    selection_.set_keeping_one(item, is_chosen);
                else
                    selection_.set(item, is_chosen);
            });
        });
    }
    rows()->addLayout(row);
}

void ChoiceSection::load() {
    for (qsizetype i = 0; i < boxes_.size(); ++i) boxes_[i]->setChecked(selection_.has(selection_.offered().at(i)));
}
