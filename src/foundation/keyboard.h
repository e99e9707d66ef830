#pragma once

#include <chrono>

/// Whether somebody types into the program right now. May be asked from any thread.
namespace keyboard {

void note_key();
bool rests_for(std::chrono::milliseconds time);  ///< what would take the keyboard away waits for a pause

}  // namespace keyboard
