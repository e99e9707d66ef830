#pragma once

#include "templates/product_section.h"

class ColorGrid;
class RowLayout;

/// The colours in which a product is offered, with buttons that choose many at once.
class ColorsSection : public ProductSection {
public:
    explicit ColorsSection(ProductEditing& product);

    void load() override;

private:
    void add_tool(RowLayout& row, const QString& text, const std::function<void(Selection&)>& choose);

    ColorGrid* swatches_;
};
