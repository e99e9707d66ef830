#include "templates/print_options_section.h"

#include "widgets/focus.h"
#include "widgets/number_box.h"
#include "widgets/row_layout.h"

#include <QCheckBox>
#include <QLabel>
#include <QSignalBlocker>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

/// Adds a control with a label to the row. If the row wraps, the label and its control stay on the same line.
void add_labeled(RowLayout& row, const QString& text, QWidget* control) {
    auto* const pair = new QWidget;
    auto* const layout = new QHBoxLayout(pair);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(8);
    auto* const label = new QLabel(text);
    label->setObjectName(u"OptionLabel"_s);
    layout->addWidget(label);
    layout->addWidget(control);
    row.addWidget(pair);
}

template <typename Bound, typename Show>
void show_all(const Bound& controls, const PrintOptions& options, Show show) {
    for (const auto& [control, option] : controls) {
        const QSignalBlocker blocker(control);
        show(*control, options.*option);
    }
}

}  // namespace

PrintOptionsSection::PrintOptionsSection(EditableProduct& product) : ProductSection(product) {
    auto* const main_row = new RowLayout(15);
    if (product.product().prints_on_back()) add_back_print(*main_row);
    add_placement(*main_row);
    rows()->addLayout(main_row);
    if (!product.product().prints_all_around()) return;
    rows()->addLayout(create_sides_row());
    rows()->addLayout(create_pattern_row());
}

void PrintOptionsSection::add_back_print(RowLayout& row) {
    add_box(row, u"Print on Back"_s, &PrintOptions::print_on_back,
            [this](bool is_on) { product_.set_print_on_back(is_on); });
    back_controls_ = {add_box(row, u"Use back image"_s, &PrintOptions::use_back_image)};
}

void PrintOptionsSection::add_placement(RowLayout& row) {
    add_box(row, u"Horizontal"_s, &PrintOptions::horizontal);
    add_box(row, u"Vertical"_s, &PrintOptions::vertical);
    add_box(row, u"Fill"_s, &PrintOptions::fill);
    NumberBox* const scale = add_percent(row, {u"Scale:"_s, u"Scale"_s, 0}, &PrintOptions::scale);
    scale->setSpecialValueText(u" "_s);  // shows an empty field for 0, which leaves the scale unchanged
}

RowLayout* PrintOptionsSection::create_sides_row() {
    auto* const row = new RowLayout(15);
    add_design_box(*row, u"Duplicate design on both sides"_s, &PrintOptions::duplicate_design);
    add_design_box(*row, u"Use separate designs on each side"_s, &PrintOptions::dual_design);
    side_controls_ = {add_percent(*row, {u"Custom Scale:"_s, u"Custom Scale"_s, 1}, &PrintOptions::duplicate_scale)};
    return row;
}

RowLayout* PrintOptionsSection::create_pattern_row() {
    auto* const row = new RowLayout(15);
    add_design_box(*row, u"Pattern"_s, &PrintOptions::pattern_enabled);
    pattern_controls_ = {add_percent(*row, {u"Scale:"_s, u"Pattern scale"_s, EditableProduct::MIN_PATTERN_SCALE},
                                     &PrintOptions::pattern_scale_percent)};
    add_gap(*row, u"Horizontal gap:"_s, &PrintOptions::pattern_horizontal_gap);
    add_gap(*row, u"Vertical gap:"_s, &PrintOptions::pattern_vertical_gap);
    pattern_controls_.append(add_box(*row, u"Clip edges"_s, &PrintOptions::pattern_clip_edges));
    return row;
}

QCheckBox* PrintOptionsSection::add_box(RowLayout& row, const QString& text, bool PrintOptions::*option,
                                        const std::function<void(bool)>& choose) {
    auto* const box = make_check_box(text);
    connect(box, &QCheckBox::clicked, this, [this, choose](bool is_on) { edit([&] { choose(is_on); }); });
    boxes_.append({box, option});
    row.addWidget(box);
    return box;
}

QCheckBox* PrintOptionsSection::add_box(RowLayout& row, const QString& text, bool PrintOptions::*option) {
    return add_box(row, text, option, [this, option](bool is_on) { product_.print_options.*option = is_on; });
}

QCheckBox* PrintOptionsSection::add_design_box(RowLayout& row, const QString& text, bool PrintOptions::*kind) {
    return add_box(row, text, kind, [this, kind](bool is_on) { product_.set_drinkware_design(kind, is_on); });
}

NumberBox* PrintOptionsSection::add_percent(RowLayout& row, const Percent& percent, int PrintOptions::*option) {
    auto* const box = new NumberBox(percent.minimum, 100, 0, percent.accessible_name);
    box->setObjectName(u"ScaleInput"_s);
    box->setSuffix(u"%"_s);
    box->setFixedWidth(80);
    connect(box, &NumberBox::valueChanged, this,
            [this, option, box] { edit([&] { product_.print_options.*option = box->whole_value(); }); });
    percents_.append({box, option});
    add_labeled(row, percent.label, box);
    return box;
}

void PrintOptionsSection::add_gap(RowLayout& row, const QString& label, double PrintOptions::*option) {
    auto* const box = new NumberBox(0, 1, 2, label.chopped(1));
    box->setObjectName(u"ScaleInput"_s);
    box->setSingleStep(0.05);
    box->setFixedWidth(90);
    connect(box, &NumberBox::valueChanged, this,
            [this, option](double value) { edit([&] { product_.print_options.*option = value; }); });
    gaps_.append({box, option});
    pattern_controls_.append(box);
    add_labeled(row, label, box);
}

void PrintOptionsSection::load() {
    const PrintOptions& options = product_.print_options;
    show_all(boxes_, options, [](QCheckBox& box, bool is_on) { box.setChecked(is_on); });
    show_all(percents_, options, [](NumberBox& box, int percent) { box.setValue(percent); });
    show_all(gaps_, options, [](NumberBox& box, double gap) { box.setValue(gap); });
    for (QWidget* const control : back_controls_) set_enabled(*control, options.print_on_back);
    for (QWidget* const control : side_controls_)
        set_enabled(*control, options.duplicate_design || options.dual_design);
    for (QWidget* const control : pattern_controls_) set_enabled(*control, options.pattern_enabled);
}
