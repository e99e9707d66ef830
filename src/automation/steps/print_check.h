#pragma once

#include "automation/design/entered_listing.h"

class RunContext;

namespace steps {

/// Looks at the print of a product that the page has drawn anew, and makes it again where it is lost or nobody can
/// tell. The product's editor is open, with the front.
void ensure_print(RunContext& run, EnteredProduct& entered);

/// Whether the editor that is open behind a dialog still shows the print. It can only be read there.
bool keeps_covered_print(RunContext& run, const EnteredProduct& entered);

}  // namespace steps
