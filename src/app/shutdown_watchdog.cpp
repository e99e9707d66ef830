/*
 * Adds up unpaused time on a detached thread, which needs no event loop, and exits with code 0
 * once the sum reaches the timeout.
 */
#include "app/shutdown_watchdog.h"

#include "app/failed_start.h"
#include "foundation/disk_progress.h"

#include <atomic>
#include <thread>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

std::atomic<bool> is_paused = false;

}  // namespace

void shutdown_watchdog::start(std::chrono::milliseconds timeout) {
    std::thread([timeout] {
        Clock::duration elapsed{};
        int writes = disk_progress::write_count();
        for (Clock::time_point last = Clock::now(); elapsed < timeout;) {
            std::this_thread::sleep_for(50ms);
            const Clock::time_point now = Clock::now();
            // Adds the measured step, not a fixed 50 ms, since a sleep may last longer. `last`
            // also advances during a pause, so paused time isn't added later.
            if (!is_paused) elapsed += now - last;
            if (disk_progress::write_count() != writes) elapsed = {};
            writes = disk_progress::write_count();
            last = now;
        }
        flush_logs_and_exit(0);
    }).detach();
}

void shutdown_watchdog::set_paused(bool paused) { is_paused = paused; }
