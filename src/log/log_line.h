#pragma once

#include "automation/run/automation_log.h"

/// Formats an entry as text: one line, unless the message or the details contain line breaks.
QString log_line(const LogEntry& entry);
QString details_text(const Json& details);
