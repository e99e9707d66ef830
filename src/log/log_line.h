#pragma once

#include "automation/run/automation_log.h"

/// Formats an entry for display, copying and saving: one line, unless the message has several.
QString log_line(const LogEntry& entry);
QString details_text(const Json& details);
