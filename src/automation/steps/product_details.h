#pragma once

#include "store/template_record.h"

class RunContext;

namespace steps {

/// Opens the editor of each of the template's products that was ticked in the dialog, applies the template to it and
/// looks whether it took everything. A failure costs that product its remaining steps, never the run, unless something
/// wrong would go online by it.
void apply_product_details(RunContext& run);

// The steps within one product's editor, in their order.
void handle_background_color(RunContext& run, const ProductSettings& product);
void handle_fit_types(RunContext& run, const ProductSettings& product);
void handle_colors(RunContext& run, const ProductSettings& product);
void handle_prices(RunContext& run, const ProductSettings& product);
void handle_print_options(RunContext& run, const ProductSettings& product);

}  // namespace steps
