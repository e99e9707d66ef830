#pragma once

class RunContext;

namespace steps {

/// Whether the page asks for a login. It waits until the sign-in page or the design page shows itself; when neither
/// does, the browser counts as signed in.
bool needs_sign_in(RunContext& run);

/// Signs in and waits until the marketplace lets the browser through; the user may have to type a code meanwhile.
void sign_in(RunContext& run);

/// Clicks away the page that sometimes follows a sign-in.
void handle_continue_shopping_page(RunContext& run);

}  // namespace steps
