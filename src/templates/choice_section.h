#pragma once

#include "templates/product_section.h"

/// Section with a row of check boxes for the markets or the fit types of a product.
class ChoiceSection : public ProductSection {
public:
    static ChoiceSection* markets(EditableProduct& product);
    /// Creates the section for fit types. The last selected fit type can't be deselected, because a product must have
    /// at least one.
    static ChoiceSection* fit_types(EditableProduct& product);

    void load() override;

private:
    struct Choice {
        QString heading;
        Selection EditableProduct::*selection;
        bool keeps_one;     ///< true if at least one item must stay selected
        QStringList texts;  ///< labels of the items that `selection` offers, in the same order
    };

    ChoiceSection(EditableProduct& product, const Choice& choice);

    Selection& selection_;
    QList<QCheckBox*> boxes_;
};
