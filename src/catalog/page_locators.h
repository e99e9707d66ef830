#pragma once

#include "foundation/ordered_map.h"

/// Where a product's controls are on the marketplace's design page. A control that the product lacks has no entry.
struct ProductLocators {
    QString edit_button;                ///< CSS selector
    OrderedMap<QString> fit_types;      ///< fit-type name to the CSS selector of its checkbox
    OrderedMap<QString> prices;         ///< market code to the XPath of its price input
    OrderedMap<QString> print_options;  ///< control name to CSS selector
};
