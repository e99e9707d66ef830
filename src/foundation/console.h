#pragma once

#include <QString>

namespace console {

/// Queues a line for standard output, encoded as UTF-8. Thread-safe. Never blocks: drops the line if too many wait.
void print(const QString& line);

/// Waits up to half a second for all lines to be written. Returns false if some are still pending: standard output may
/// be blocked, and a normal exit could then hang.
bool flush();

}  // namespace console
