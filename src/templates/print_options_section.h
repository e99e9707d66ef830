#pragma once

#include "templates/product_section.h"

class NumberBox;
class RowLayout;

/// Section for the placement of the artwork on a product. The product catalog determines which options are available.
class PrintOptionsSection : public ProductSection {
public:
    explicit PrintOptionsSection(EditableProduct& product);

    void load() override;

private:
    struct Percent {
        QString label;
        QString accessible_name;
        int minimum;
    };

    void add_back_print(RowLayout& row);
    void add_placement(RowLayout& row);
    RowLayout* create_sides_row();
    RowLayout* create_pattern_row();

    QCheckBox* add_box(RowLayout& row, const QString& text, bool PrintOptions::*option);
    QCheckBox* add_design_box(RowLayout& row, const QString& text, bool PrintOptions::*kind);
    QCheckBox* add_box(RowLayout& row, const QString& text, bool PrintOptions::*option,
                       const std::function<void(bool)>& choose);
    NumberBox* add_percent(RowLayout& row, const Percent& percent, int PrintOptions::*option);
    void add_gap(RowLayout& row, const QString& label, double PrintOptions::*option);

    template <typename Control, typename Value>
    using Bound = QList<std::pair<Control*, Value PrintOptions::*>>;
    Bound<QCheckBox, bool> boxes_;
    Bound<NumberBox, int> percents_;
    Bound<NumberBox, double> gaps_;

    QList<QWidget*> back_controls_;     ///< enabled only if the back is printed
    QList<QWidget*> side_controls_;     ///< enabled only if both sides show a design
    QList<QWidget*> pattern_controls_;  ///< enabled only if the artwork is repeated as a pattern
};
