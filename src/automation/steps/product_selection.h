#pragma once

#include "automation/steps/dialog_selection.h"

class RunContext;

namespace steps {

class DesignPage;

/// Ticks the template's products and markets in the marketplace's product dialog. A new design gets exactly those; an
/// existing one keeps what it has and gains what is missing. Fails when none of the template's products is ticked then.
/// Gives what is ticked: where it will go online.
DialogSelection select_products(RunContext& run, DesignPage& page);

/// Takes markets out again that the dialog has added to a new design when it closed. Gives whether there were any.
bool take_out_markets(RunContext& run, DialogSelection& selection);

}  // namespace steps
