#pragma once

#include "templates/product_section.h"

/// A line of check boxes: where a product is offered, or in which fits.
class ChoiceSection : public ProductSection {
public:
    static ChoiceSection* markets(ProductEditing& product);
    static ChoiceSection* fit_types(ProductEditing& product);  ///< the last one stays: without any nothing can be sold

    void load() override;

private:
    struct Choice {
        QString heading;
        Selection ProductEditing::*selection;
        bool keeps_one;     ///< the last one stays chosen
        QStringList texts;  ///< of the offered items, in their order
    };

    ChoiceSection(ProductEditing& product, const Choice& choice);

    Selection& selection_;
    QList<QCheckBox*> boxes_;
};
