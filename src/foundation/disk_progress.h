#pragma once

/// Counts completed disk writes, so that waiting code can distinguish a slow disk from one that hangs. Thread-safe.
namespace disk_progress {

void record_write();  ///< call after each completed write
int write_count();    ///< number of completed writes since the program started

}  // namespace disk_progress
