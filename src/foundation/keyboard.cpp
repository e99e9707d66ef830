#include "foundation/keyboard.h"

#include <atomic>

namespace {
using Clock = std::chrono::steady_clock;
std::atomic<Clock::time_point> latest_key{Clock::time_point::min()};
}  // namespace

void keyboard::note_key() { latest_key = Clock::now(); }

bool keyboard::rests_for(std::chrono::milliseconds time) { return latest_key.load() < Clock::now() - time; }
