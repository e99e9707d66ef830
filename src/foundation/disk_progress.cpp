#include "foundation/disk_progress.h"

#include <atomic>

namespace {
std::atomic<int> writes = 0;
}  // namespace

void disk_progress::note_write() { ++writes; }

int disk_progress::count_writes() { return writes; }
