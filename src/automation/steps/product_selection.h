#pragma once

class RunContext;

namespace steps {

/// Ticks the template's products and markets in the marketplace's product dialog. A new design gets exactly those; an
/// existing one keeps what it has and gains what is missing. Fails when none of the template's products is ticked then.
void select_products(RunContext& run);

}  // namespace steps
