#pragma once

#include "automation/design/entered_listing.h"
#include "automation/steps/dialog_selection.h"

class RunContext;

namespace steps {

/// Applies the template to each of its products that was ticked in the dialog, and checks the result. Removes markets
/// that the marketplace has added to a new design. Warns about settings that can't be entered, and continues. Throws
/// RunFailedError if artwork is missing or if wrong settings would go online.
EnteredProducts apply_product_details(RunContext& run, DialogSelection selection);

/// Restores product settings that the page has changed since `entered` was recorded, and updates `entered`. Throws
/// RunFailedError if wrong settings would go online.
void ensure_products(RunContext& run, EnteredProducts& entered);

/// Throws RunFailedError if the page has changed prices or printed artwork that are to go online, or has added products
/// to a new design.
void require_unchanged_products(RunContext& run, const EnteredProducts& entered);

// Steps of editing one product, whose editor must be open.

/// Sets the background color. Returns false if the page doesn't accept it.
bool handle_background_color(RunContext& run, const ProductSettings& product);
/// Sets the background color again if the page has lost it. Returns false if the page doesn't accept it.
bool ensure_background_color(RunContext& run, const ProductSettings& product);
void handle_fit_types(RunContext& run, const ProductSettings& product);
void handle_colors(RunContext& run, const ProductSettings& product);
void handle_prices(RunContext& run, const ProductSettings& product);
EnteredArtwork handle_print_options(RunContext& run, const ProductSettings& product);
/// Sets the scale and position of the artwork. Returns the options that were applied.
PrintOptions place_artwork(RunContext& run, const ProductSettings& product);

}  // namespace steps
