#pragma once

#include "automation/design/entered_listing.h"
#include "automation/steps/dialog_selection.h"

class RunContext;

namespace steps {

/// Applies the template to each of its products that was ticked in the dialog, and checks the result. Tries to remove
/// markets that the marketplace has added to a new design. Warns about most settings that can't be entered. Throws
/// RunFailedError if artwork is missing or if, for example, wrong prices would go online.
EnteredProducts apply_product_details(RunContext& run, DialogSelection selection);

/// Restores product settings if the page has re-rendered the products or changed prices or colors in the open editor,
/// and updates `entered`. Throws RunFailedError if, for example, wrong prices would go online.
void ensure_products(RunContext& run, EnteredProducts& entered);

/// Before a publication, throws RunFailedError if the page has visibly changed prices, colors or printed artwork, or
/// has added products to a new design. If the page has re-rendered its products behind a dialog, also throws if a
/// product's editor doesn't open.
void require_unchanged_products(RunContext& run, const EnteredProducts& entered);

// Steps of editing one product, whose editor must be open.

void handle_fit_types(RunContext& run, const ProductSettings& product);
void handle_colors(RunContext& run, const ProductSettings& product);
void handle_prices(RunContext& run, const ProductSettings& product);
/// Prints the artwork as the template says. If the run has already uploaded artwork for this product, `before_upload`
/// must describe the printed side before the first upload.
EnteredArtwork handle_print_options(RunContext& run, const ProductSettings& product,
                                    const std::optional<SideBeforeUpload>& before_upload = {});
/// Sets the scale and position of the artwork. Returns the options that were applied.
PrintOptions place_artwork(RunContext& run, const ProductSettings& product);

}  // namespace steps
