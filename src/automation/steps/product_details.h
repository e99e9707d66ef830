#pragma once

#include "automation/design/entered_listing.h"
#include "automation/steps/dialog_selection.h"

class RunContext;

namespace steps {

/// Opens the editor of each of the template's products that was ticked in the dialog, applies the template to it and
/// looks whether it took everything. A failure costs that product its remaining steps, never the run, unless something
/// wrong would go online by it. Markets that only the editors show are taken out of a new design again.
EnteredProducts apply_product_details(RunContext& run, DialogSelection selection);

/// Looks once more at products that the page has changed since, and sets what they have lost.
void ensure_products(RunContext& run, EnteredProducts& entered);

/// Fails when the page shows other prices by now than those that are to go online, or a new design other products.
void require_products(RunContext& run, const EnteredProducts& entered);

// The steps within one product's editor, in their order. What the boxes and prices hold then, the editor tells.
bool handle_background_color(RunContext& run, const ProductSettings& product);  ///< false: the page did not take it
bool ensure_background_color(RunContext& run, const ProductSettings& product);  ///< sets one that is lost once more
void handle_fit_types(RunContext& run, const ProductSettings& product);
void handle_colors(RunContext& run, const ProductSettings& product);
void handle_prices(RunContext& run, const ProductSettings& product);
EnteredArtwork handle_print_options(RunContext& run, const ProductSettings& product);
PrintOptions place_artwork(RunContext& run, const ProductSettings& product);  ///< its last part; gives how far it came

}  // namespace steps
