#pragma once

#include "automation/entered_listing.h"

class RunContext;

namespace steps {

/// Sets fit types, colours and prices in the editor that is open.
void make_settings(RunContext& run, const ProductSettings& settings);

/// Those of them that the editor doesn't hold: a page may put its own values in their place, and a key that somebody
/// types may end up in a price.
ProductSettings lost_settings(RunContext& run, const ProductSettings& made);
bool is_anything(const ProductSettings& settings);

/// Looks whether the editor holds what was set, and sets once more what it doesn't. Notes what it holds then.
void ensure_settings(RunContext& run, const ProductSettings& wanted, EnteredProduct& entered);

}  // namespace steps
