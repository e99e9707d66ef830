#pragma once

#include "templates/product_section.h"

class ColorButton;
class QLineEdit;

/// The colour that an accessory has around its print.
class BackgroundColorSection : public ProductSection {
public:
    explicit BackgroundColorSection(ProductEditing& product);

    void load() override;

private:
    void open_color_picker();

    ColorButton* swatch_;
    QLineEdit* input_;
};
