#pragma once

#include "automation/run/automation_log.h"

/// An entry as people read, copy and save it: one line, unless its message has several.
QString log_line(const LogEntry& entry);
QString details_text(const Json& details);
