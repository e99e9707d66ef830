/*
 * Runs RunControl::check() on a second thread to show that it blocks while the shared RunPause is
 * set, returns once the pause ends, and throws OperationCancelledError if the run is cancelled
 * meanwhile.
 */
#include "automation/run/run_control.h"

#include <gtest/gtest.h>

#include <future>

using namespace std::chrono_literals;

TEST(RunControl, PausedRunWaitsUntilResumedOrCancelled) {
    const auto pause = std::make_shared<RunPause>();
    RunControl control(pause);
    const auto check = [&control] { return std::async(std::launch::async, [&control] { control.check(); }); };

    pause->set(true);
    std::future<void> resumed = check();
    EXPECT_EQ(resumed.wait_for(50ms), std::future_status::timeout);
    pause->set(false);
    EXPECT_NO_THROW(resumed.get());

    pause->set(true);
    std::future<void> cancelled = check();
    EXPECT_EQ(cancelled.wait_for(50ms), std::future_status::timeout);
    // The pause is still set here, so the cancellation alone has to wake the thread. Otherwise
    // get() would block forever.
    control.cancel(QStringLiteral("Enough."));
    EXPECT_THROW(cancelled.get(), OperationCancelledError);
}
