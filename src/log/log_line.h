#pragma once

#include "automation/run/automation_log.h"

/// Formats an entry as text. Keeps line breaks in the message, but only the start of long details.
QString log_line(const LogEntry& entry);
QString details_text(const Json& details);
