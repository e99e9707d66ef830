#pragma once

/// Counts finished disk writes, so that waiting code can distinguish a slow disk from one that hangs. Thread-safe.
namespace disk_progress {

void record_write();  ///< call when a write has succeeded or failed
int write_count();    ///< number of recorded writes since the program started

}  // namespace disk_progress
