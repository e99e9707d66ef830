#include "foundation/disk_progress.h"

#include <atomic>

namespace {
std::atomic<int> writes = 0;
}  // namespace

void disk_progress::record_write() { ++writes; }

int disk_progress::write_count() { return writes; }
