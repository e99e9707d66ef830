#pragma once

#include "store/template_record.h"

#include <QSet>
#include <QString>

class RunContext;

namespace steps {

/// Opens the editor of each product that the template offers and the dialog found, and applies the template to it. A
/// failure costs that product its remaining steps, never the run, unless something wrong would go online by it.
void apply_product_details(RunContext& run, const QSet<QString>& found_products);

// The steps within one product's editor, in their order.
void handle_background_color(RunContext& run, const ProductSettings& product);
void handle_fit_types(RunContext& run, const ProductSettings& product);
void handle_colors(RunContext& run, const ProductSettings& product);
bool handle_prices(RunContext& run, const ProductSettings& product);  ///< false when one could not be typed
void handle_print_options(RunContext& run, const ProductSettings& product);

}  // namespace steps
