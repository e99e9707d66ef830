#include "automation/run/run_log.h"

#include "automation/run/automation_log.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;

RunLog::RunLog(bool is_edit_mode, Progress progress) : is_edit_mode_(is_edit_mode), progress_(std::move(progress)) {}

void RunLog::log(const QString& level, const QString& message, const Json& details) const {
    AutomationLog::log(level, u"DivavAutomationWorker"_s, message, details);
}

void RunLog::warn(const QString& text) const { warn(text, text, {}); }

void RunLog::warn(const QString& text, const QString& entry, const Json& details) const {
    console::print(u"    - WARNING: "_s + text);
    log(u"WARNING"_s, entry, details);
    if (on_warning) on_warning(text);
}

void RunLog::print_info(const QString& text) const { console::print(u"    - INFO: "_s + text); }

void RunLog::debug_edit(const QString& message) const {
    if (is_edit_mode_) console::print(u"[EDIT] "_s + message);
}

void RunLog::emit_progress(int percentage, const QString& message, Json details) {
    percentage_ = percentage;
    if (progress_) progress_(percentage, message);
    if (!details.contains("progress")) details["progress"] = percentage;
    log(u"PROCESS"_s, message, details);
}

void RunLog::show(const QString& message) { emit_progress(percentage_, message, Json::object()); }

DeferredWarnings::DeferredWarnings(RunLog& log) : log_(log), on_warning_(std::move(log.on_warning)) {
    log_.on_warning = [this](const QString& text) { texts_.append(text); };
}

DeferredWarnings::~DeferredWarnings() {
    log_.on_warning = std::move(on_warning_);
    if (!log_.on_warning) return;
    for (const QString& text : std::as_const(texts_)) log_.on_warning(text);
}
