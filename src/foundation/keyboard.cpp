#include "foundation/keyboard.h"

#include <atomic>

namespace {
using Clock = std::chrono::steady_clock;
std::atomic<Clock::time_point> last_press{Clock::time_point::min()};
}  // namespace

void keyboard::record_key_press() { last_press = Clock::now(); }

bool keyboard::is_idle_for(std::chrono::milliseconds duration) { return last_press.load() < Clock::now() - duration; }
