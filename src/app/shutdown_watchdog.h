#pragma once

#include <chrono>

/// Ends the process if closing takes too long, even if the GUI thread hangs. Each write that disk_progress counts
/// restarts the timeout, so that saving to a slow disk can take longer. The timeout must be shorter than the 20
/// seconds that a second instance waits for this one to close.
namespace shutdown_watchdog {

void start(std::chrono::milliseconds timeout);
void set_paused(bool paused);  ///< pauses the timeout while a dialog waits for the user

}  // namespace shutdown_watchdog
