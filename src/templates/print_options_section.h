#pragma once

#include "templates/product_section.h"

class NumberBox;
class RowLayout;

/// How the artwork is placed on a product. Which options there are, the catalogue says.
class PrintOptionsSection : public ProductSection {
public:
    explicit PrintOptionsSection(ProductEditing& product);

    void load() override;

private:
    struct Percent {
        QString label;
        QString accessible_name;
        int lowest;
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

    QList<QWidget*> of_back_;     ///< what only counts with a print on the back
    QList<QWidget*> of_sides_;    ///< with a design on each side
    QList<QWidget*> of_pattern_;  ///< with a pattern
};
