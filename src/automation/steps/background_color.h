#pragma once

#include <QString>

#include <optional>

struct EnteredProduct;
class RunContext;

// Background color of an accessory, whose editor must be open. The color is `settings.background_color` of `product`.
namespace steps {

/// Sets the background color. Returns false if this fails.
bool handle_background_color(RunContext& run, EnteredProduct& product);
/// Sets the background color again unless the page still shows it. Returns false if this fails.
bool ensure_background_color(RunContext& run, EnteredProduct& product);

/// Waits until the page shows the background color or the time is up. Returns the color last shown, such as "#1a2b3c";
/// nullopt if the page shows none.
std::optional<QString> wait_for_background_color(RunContext& run, const EnteredProduct& product, int seconds);
/// Returns whether the page shows another background color. Returns false if it shows none. `is_behind_dialog` means
/// that a dialog covers the page.
bool shows_other_background_color(RunContext& run, const EnteredProduct& product, bool is_behind_dialog = false);

}  // namespace steps
