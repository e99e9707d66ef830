#pragma once

#include "catalog/catalog_product.h"
#include "foundation/json.h"

/// Placement of the artwork on a product. The defaults apply to options that a template lacks.
struct PrintOptions {
    bool horizontal = false;  ///< centers the artwork horizontally
    bool vertical = false;    ///< centers the artwork vertically
    bool fill = false;
    int scale = 0;  ///< size in percent; 0 leaves the size unchanged

    // Options for garments
    bool print_on_back = false;
    /// Whether print_on_back prints the back artwork. If false, it moves the front artwork to the back.
    bool use_back_image = false;

    // Options for drinkware
    bool duplicate_design = false;  ///< prints the front artwork on both sides
    bool dual_design = false;       ///< prints the front artwork on one side and the back artwork on the other
    int duplicate_scale = 90;       ///< size of the artwork if it is printed on both sides, in percent
    bool pattern_enabled = false;
    int pattern_scale_percent = 30;
    double pattern_horizontal_gap = 0.2;  ///< gap between tiles, relative to their width
    double pattern_vertical_gap = 0.2;    ///< gap between tiles, relative to their height
    bool pattern_clip_edges = true;

    /// Reads options from a template. Values that can't be converted count as missing, because the file may have been
    /// edited by hand or written by an older version of the program.
    static PrintOptions from_json(const Json& options);
    /// Leaves out most options that the product lacks. Fingerprints of uploaded listings contain the result, so a new
    /// option must be left out while it has its default value.
    Json to_json(const CatalogProduct& product) const;

    bool operator==(const PrintOptions&) const = default;
};
