#include "templates/background_color_section.h"

#include "widgets/color/custom_color_dialog.h"
#include "widgets/color_button.h"
#include "widgets/row_layout.h"

#include <QLineEdit>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

BackgroundColorSection::BackgroundColorSection(EditableProduct& product)
    : ProductSection(product), swatch_(new ColorButton(30)), input_(new QLineEdit) {
    swatch_->setToolTip(u"Click to choose a color"_s);
    swatch_->setAccessibleName(u"Background Color"_s);
    connect(swatch_, &ColorButton::clicked, this, &BackgroundColorSection::open_color_picker);
    input_->setObjectName(u"ScaleInput"_s);
    input_->setAccessibleName(u"Background Color"_s);
    input_->setAlignment(Qt::AlignCenter);
    input_->setReadOnly(true);
    input_->setFixedWidth(100);

    auto* const row = new RowLayout(15);
    row->addWidget(make_heading(u"Background Color"_s));
    row->addWidget(swatch_);
    row->addWidget(input_);
    rows()->addLayout(row);
}

void BackgroundColorSection::load() {
    swatch_->set_colors({product_.background_color});
    input_->setText(product_.background_color);
}

void BackgroundColorSection::open_color_picker() {
    if (const std::optional<QColor> color = choose_color(this, QColor(product_.background_color)))
        edit([&] { product_.background_color = color->name(); });
}
