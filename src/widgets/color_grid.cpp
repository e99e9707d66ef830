/*
 * Builds one checkable swatch per color name and reports clicks by that name. A click toggles only
 * the swatch; the numbers in the label change when show_chosen() runs, so the receiver of
 * clicked() has to call it with the new selection. This can't loop, because setChecked() doesn't
 * emit clicked().
 */
#include "widgets/color_grid.h"

#include "catalog/product_data.h"
#include "foundation/app_config.h"
#include "widgets/color_button.h"
#include "widgets/flow_layout.h"

#include <QButtonGroup>
#include <QKeyEvent>

#include <algorithm>

using namespace Qt::StringLiterals;

ColorGrid::ColorGrid(const QStringList& colors, int side, int spacing) : stats_label_(new QLabel) {
    stats_label_->setObjectName(u"StatsLabel"_s);
    auto* const layout = new FlowLayout(this, 0, spacing, spacing);
    auto* const group = new QButtonGroup(this);  // makes the swatches a single Tab stop
    group->setExclusive(false);
    for (const QString& color : colors) {
        auto* const swatch = new ColorButton(side, ProductData::ALL_COLORS().value(color));
        swatch->setCheckable(true);
        swatch->setToolTip(color);
        swatch->setAccessibleName(color);
        connect(swatch, &ColorButton::clicked, this,
                [this, color](bool is_selected) { emit clicked(color, is_selected); });
        group->addButton(swatch);
        layout->addWidget(swatch);
        swatches_.append(swatch);
    }
}

void ColorGrid::show_chosen(const QStringList& colors) {
    // The tooltip doubles as the key, so it must stay identical to the color name.
    for (ColorButton* const swatch : std::as_const(swatches_)) swatch->setChecked(colors.contains(swatch->toolTip()));
    const auto selected = std::ranges::count_if(swatches_, &ColorButton::isChecked);
    stats_label_->setText(u"Selected: <font color='%1'>%2</font> &nbsp;&nbsp;Unselected: <font color='%3'>%4</font>"_s
                              .arg(AppConfig::SUCCESS_COLOR)
                              .arg(selected)
                              .arg(AppConfig::DANGER_COLOR)
                              .arg(swatches_.size() - selected));
}

void ColorGrid::keyPressEvent(QKeyEvent* event) {
    const auto focused = std::ranges::find_if(swatches_, &ColorButton::hasFocus);
    // Counts the swatches at the height of the first one, so that Up and Down follow the current
    // wrapping of the layout.
    const auto row = std::ranges::count(swatches_, swatches_.first()->y(), &ColorButton::y);
    const QMap<int, qsizetype> steps{{Qt::Key_Left, -1}, {Qt::Key_Right, 1}, {Qt::Key_Up, -row}, {Qt::Key_Down, row}};
    if (focused == swatches_.end() || !steps.contains(event->key())) {
        QWidget::keyPressEvent(event);
        return;
    }
    // Outside the list, value() returns null and the focus stays. With 12 swatches in rows of 5,
    // Down from index 7 leads to 12 and does nothing, while Up leads to 2.
    ColorButton* const next = swatches_.value(focused - swatches_.begin() + steps[event->key()]);
    if (next) next->setFocus();
}
