#pragma once

#include <chrono>

/// Remembers when the user last pressed a key in the program. Thread-safe.
namespace keyboard {

void record_key_press();

/// Returns whether the last key press was at least `duration` ago. Check this before taking the focus from the user.
bool is_idle_for(std::chrono::milliseconds duration);

}  // namespace keyboard
