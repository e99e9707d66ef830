#pragma once

#include "automation/steps/dialog_selection.h"

class RunContext;

namespace steps {

class DesignPage;

/// Selects the template's products and markets in the marketplace's product dialog and returns the selection. Removes
/// other products from a new design; most edits keep them. Throws RunFailedError if none of the template's products
/// could be selected, or if a wrong selection would be published.
DialogSelection select_products(RunContext& run, DesignPage& page);

/// Tries to remove markets that the marketplace has added to a new design. Returns whether there were any.
bool remove_added_markets(RunContext& run, DialogSelection& selection);

}  // namespace steps
