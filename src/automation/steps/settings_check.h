#pragma once

#include "automation/design/entered_listing.h"

class RunContext;

namespace steps {

struct EditorContent;

/// Sets fit types and colours in the editor that is open.
void make_boxes(RunContext& run, const ProductSettings& settings);

/// Those of them that the editor doesn't hold: a page may put its own values in their place, and a key that somebody
/// types may end up in a price.
ProductSettings lost_settings(RunContext& run, const ProductSettings& made);
bool is_anything(const ProductSettings& settings);

/// An edit types only wrong prices: a page may work out others by each that is typed.
ProductSettings without_right_prices(const ProductSettings& settings, const EditorContent& shown);

/// Looks whether the editor holds what was set, and sets once more what it doesn't. `shown` is what it has shown a
/// moment ago. Notes what it holds in the end.
void ensure_settings(RunContext& run, const ProductSettings& wanted, EditorContent shown, EnteredProduct& entered);

}  // namespace steps
