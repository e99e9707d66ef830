#pragma once

#include "templates/product_section.h"

class ColorButton;
class QLineEdit;

/// Section of a product card for the background color around the artwork on an accessory.
class BackgroundColorSection : public ProductSection {
public:
    explicit BackgroundColorSection(EditableProduct& product);

    void load() override;

private:
    void open_color_picker();

    ColorButton* swatch_;
    QLineEdit* input_;
};
