#pragma once

#include "catalog/catalog_product.h"
#include "foundation/json.h"

/// How a template places the artwork on a product. The defaults are what an option means that a template lacks.
struct PrintOptions {
    bool horizontal = false;  ///< centred
    bool vertical = false;    ///< centred
    bool fill = false;
    int scale = 0;  ///< percent; 0: as the marketplace places it

    // Garments
    bool print_on_back = false;
    bool use_back_image = false;  ///< on the back; without it the front artwork moves there

    // Drinkware
    bool duplicate_design = false;  ///< the same on both sides
    bool dual_design = false;       ///< front and back artwork side by side
    int duplicate_scale = 90;       ///< percent, of each side
    bool pattern_enabled = false;
    int pattern_scale_percent = 30;
    double pattern_horizontal_gap = 0.2;  ///< as a part of a tile's width
    double pattern_vertical_gap = 0.2;
    bool pattern_clip_edges = true;

    /// Reads what people and older versions wrote: what makes no sense counts as missing.
    static PrintOptions from_json(const Json& options);
    Json to_json(const CatalogProduct& product) const;  ///< only what its page offers

    bool operator==(const PrintOptions&) const = default;
};
