#pragma once

class RunContext;

namespace steps {

/// Whether the page asks for a login. It waits until the sign-in page or the design page shows itself; when neither
/// does, the browser counts as signed in.
bool needs_sign_in(RunContext& run);

/// Signs in and waits until the marketplace lets the browser through; the user may have to type a code meanwhile.
/// Throws RunFailedError when it doesn't.
void sign_in(RunContext& run);

/// Throws RunFailedError when the browser is offline or shows the sign-in page.
void end_if_shut_out(RunContext& run);

}  // namespace steps
