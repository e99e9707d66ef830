#pragma once

#include "catalog/preferred_colors.h"
#include "templates/product_section.h"

class ColorGrid;
class RowLayout;

/// The colours in which a product is offered, with buttons that choose many at once.
class ColorsSection : public ProductSection {
public:
    ColorsSection(ProductEditing& product, const PreferredColors& preferred);

    void load() override;

private:
    void add_tool(RowLayout& row, const QString& text, const std::function<void(Selection&)>& choose);

    ColorGrid* swatches_;
};
