#pragma once

#include <QLatin1StringView>

class RunContext;

namespace steps {

inline constexpr QLatin1StringView NOT_LET_IN{
    "The marketplace did not let the browser in. Look at the browser window, then press Resume Automation."};

bool is_sign_in_page(RunContext& run);  ///< nothing else means that the browser is signed out

/// Goes through the sign-in pages until the marketplace leads elsewhere; the user may have to type a code meanwhile.
/// Throws RunFailedError when it still asks who the user is. False: it shows something else there, and may have let the
/// browser in all the same. That shows on the design's page.
bool sign_in(RunContext& run);

/// Throws RunFailedError when the browser is offline or shows the sign-in page.
void end_if_shut_out(RunContext& run);

}  // namespace steps
