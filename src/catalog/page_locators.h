#pragma once

#include "foundation/ordered_map.h"

/// Locators of a product's controls on the marketplace's design page. Controls that the page doesn't show for the
/// product have no entry.
struct ProductLocators {
    QString edit_button;                ///< CSS selector of the button that opens the product's editor
    OrderedMap<QString> fit_types;      ///< CSS selectors of the checkboxes, by fit type
    OrderedMap<QString> prices;         ///< XPaths of the price inputs, by market code
    OrderedMap<QString> print_options;  ///< CSS selectors of artwork and color controls, by names such as "fill_btn"
};
