#pragma once

#include "catalog/preferred_colors.h"
#include "templates/product_section.h"

class ColorGrid;
class RowLayout;

/// Section for the colors of a product, with buttons that select many colors at once.
class ColorsSection : public ProductSection {
public:
    ColorsSection(EditableProduct& product, const PreferredColors& preferred);

    void load() override;

private:
    void add_bulk_button(RowLayout& row, const QString& text, const std::function<void(Selection&)>& choose);

    ColorGrid* swatches_;
};
