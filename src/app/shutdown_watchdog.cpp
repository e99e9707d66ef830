#include "app/shutdown_watchdog.h"

#include "app/failed_start.h"
#include "foundation/disk_progress.h"

#include <atomic>
#include <thread>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

std::atomic<bool> stands_still = false;

}  // namespace

void closing_limit::start(std::chrono::milliseconds limit) {
    std::thread([limit] {
        Clock::duration spent{};
        int writes = disk_progress::count_writes();
        for (Clock::time_point last = Clock::now(); spent < limit;) {
            std::this_thread::sleep_for(50ms);
            const Clock::time_point now = Clock::now();
            if (!stands_still) spent += now - last;
            if (disk_progress::count_writes() != writes) spent = {};
            writes = disk_progress::count_writes();
            last = now;
        }
        end_process(0);
    }).detach();
}

void closing_limit::stand_still(bool stands) { stands_still = stands; }
