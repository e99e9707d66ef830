#pragma once

#include <QString>

class RunContext;

namespace steps {

/// Page that appears when a design's address is opened. Any other page is an error.
enum class ShownPage { Design, SignIn };

/// Opens a design's address and waits for its page or the sign-in page. Reloads a page that fails, so that the listing
/// survives a short outage of the marketplace. For a new design, also gives the user this time to complete another page
/// that the marketplace shows first, such as new terms. Throws RunFailedError if neither page appears.
ShownPage open_design(RunContext& run, const QString& address);

/// Opens a design's address without retries. Returns whether its page appears. Throws OfflineError on network errors.
bool try_open_design(RunContext& run, const QString& address);

}  // namespace steps
