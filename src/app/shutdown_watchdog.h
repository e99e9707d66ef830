#pragma once

#include <chrono>

/// Closing has limits for all that it waits for. Whatever still hangs then, in the GUI thread too, ends with the
/// process, before a second start gives up waiting for this one. A disk that is only slow has its time: the limit
/// counts anew from each write that has ended.
namespace closing_limit {

void start(std::chrono::milliseconds limit);
void stand_still(bool stands);  ///< while a person reads

}  // namespace closing_limit
