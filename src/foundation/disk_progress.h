#pragma once

/// Whether the disk still takes what is written, however slowly. May be asked from any thread.
namespace disk_progress {

void note_write();   ///< one has ended
int count_writes();  ///< since the start: who waits sees by it that the disk answers

}  // namespace disk_progress
