#pragma once

#include "automation/design/entered_listing.h"

class RunContext;

namespace steps {

struct EditorContent;

/// Sets fit types and colors in the open editor.
void apply_checkboxes(RunContext& run, const ProductSettings& settings);

/// Returns a copy of the settings that contains fit types, colors and prices only if the open editor doesn't show them:
/// the page may have replaced them, or text that the user was typing may have ended up in a price field.
ProductSettings lost_settings(RunContext& run, const ProductSettings& applied);
bool has_any_settings(const ProductSettings& settings);

/// Returns a copy of the settings without the prices that the editor already shows. Entering these again could make the
/// page recalculate other prices.
ProductSettings with_only_wrong_prices(const ProductSettings& settings, const EditorContent& shown);

/// Checks whether the open editor has the expected settings, and tries to restore lost ones. `shown` is the editor's
/// latest content. Records in `entered` which settings the page has accepted.
void ensure_settings(RunContext& run, const ProductSettings& expected, EditorContent shown, EnteredProduct& entered);

}  // namespace steps
