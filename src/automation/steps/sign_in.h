#pragma once

#include <QLatin1StringView>
#include <QString>

class RunContext;

namespace steps {

inline constexpr QLatin1StringView SIGN_IN_UNFINISHED{
    "The sign-in did not finish. Check the browser window, then press Resume Automation."};

/// Returns whether the browser shows a known sign-in page. The browser may be signed out even if this returns false.
bool is_sign_in_page(RunContext& run);

/// Signs in and waits until the browser has left the sign-in pages. The user may have to enter a verification code.
/// Throws RunFailedError if, for example, the marketplace still asks for a password or code. Returns false after a
/// timeout on another page. In that case, open the design to find out whether the browser is signed in.
bool sign_in(RunContext& run);

/// Throws RunFailedError if the browser is offline or shows a known sign-in page. In the latter case, the message ends
/// with `advice`.
void throw_if_signed_out(RunContext& run, const QString& advice = {});

}  // namespace steps
