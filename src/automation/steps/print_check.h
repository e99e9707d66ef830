#pragma once

#include "automation/design/entered_listing.h"

class RunContext;

namespace steps {

/// Checks the print of a product that the page has re-rendered, and applies it again if it is lost, can't be verified
/// or lacked artwork before. The product's editor must be open and show the front.
void ensure_print(RunContext& run, EnteredProduct& entered);

/// Returns false if the editor behind an open dialog no longer shows the print, although it has shown it before. While
/// the dialog covers the editor, the print can be read but not changed.
bool keeps_print_behind_dialog(RunContext& run, const EnteredProduct& entered);

}  // namespace steps
