#pragma once

#include "foundation/json.h"

#include <QString>

#include <functional>

/// What a run says of itself: entries of the automation log, console lines, and its progress.
class RunLog {
public:
    using Progress = std::function<void(int percentage, const QString& message)>;

    RunLog(bool is_edit_mode, Progress progress);

    std::function<void(const QString& text)> on_warning;  ///< hears each WARNING entry of the automation log

    void log(const QString& level, const QString& message, const Json& details = {}) const;

    /// One console line that is also a WARNING entry of the automation log, where the user can read it.
    void warn(const QString& line) const;

    void debug_edit(const QString& message) const;  ///< a console line in edit mode, nothing otherwise
    void emit_progress(int percentage, const QString& message, Json details) const;

private:
    bool is_edit_mode_;
    Progress progress_;
};
