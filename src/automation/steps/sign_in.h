#pragma once

class RunContext;

namespace steps {

bool is_sign_in_page(RunContext& run);  ///< nothing else means that the browser is signed out

/// Goes through the sign-in pages until the marketplace leads elsewhere; the user may have to type a code meanwhile.
/// Throws RunFailedError when it doesn't. Whether the browser is let in shows on the design's page.
void sign_in(RunContext& run);

/// Throws RunFailedError when the browser is offline or shows the sign-in page.
void end_if_shut_out(RunContext& run);

}  // namespace steps
