#include "automation/run_log.h"

#include "automation/automation_log.h"
#include "foundation/console.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

RunLog::RunLog(bool is_edit_mode, Progress progress) : is_edit_mode_(is_edit_mode), progress_(std::move(progress)) {}

void RunLog::log(const QString& level, const QString& message, const Json& details) const {
    AutomationLog::log(level, u"DivavAutomationWorker"_s, message, details);
    if (on_warning && level == u"WARNING") on_warning(message);
}

void RunLog::warn(const QString& line) const {
    console::print(line);
    static const QRegularExpression indent(u"^[\\s-]+"_s);
    log(u"WARNING"_s, QString(line).remove(indent));
}

void RunLog::debug_edit(const QString& message) const {
    if (is_edit_mode_) console::print(u"[EDIT] "_s + message);
}

void RunLog::emit_progress(int percentage, const QString& message, Json details) const {
    progress_(percentage, message);
    if (!details.contains("progress")) details["progress"] = percentage;
    log(u"PROCESS"_s, message, details);
}
