#pragma once

#include "automation/design/entered_listing.h"

class RunContext;

namespace steps {

struct EditorContent;

/// Sets fit types and colors in the open editor.
void apply_checkboxes(RunContext& run, const ProductSettings& settings);

/// Returns the applied settings that the open editor no longer shows. A page may replace them with its own values. If
/// the browser takes the keyboard focus, text that the user is typing elsewhere may also end up in a price field.
ProductSettings lost_settings(RunContext& run, const ProductSettings& applied);
bool has_any_settings(const ProductSettings& settings);

/// Returns a copy of the settings without the prices that the editor already shows. Entering these again could make the
/// page recalculate other prices.
ProductSettings with_only_wrong_prices(const ProductSettings& settings, const EditorContent& shown);

/// Checks whether the open editor has the expected settings, and restores lost ones. `shown` is the editor's latest
/// content. Records the final settings in `entered`.
void ensure_settings(RunContext& run, const ProductSettings& expected, EditorContent shown, EnteredProduct& entered);

}  // namespace steps
