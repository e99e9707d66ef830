#pragma once

#include "foundation/json.h"

#include <QString>

#include <functional>

/// What a run says of itself: entries of the automation log, console lines, and its progress.
class RunLog {
public:
    using Progress = std::function<void(int percentage, const QString& message)>;

    RunLog(bool is_edit_mode, Progress progress);

    void log(const QString& level, const QString& message, const Json& details = {}) const;

    /// One console line. A warning is a WARNING entry of the automation log as well, so that the user can see it.
    void report(const QString& line) const;

    void debug_edit(const QString& message) const;  ///< a console line in edit mode, nothing otherwise
    void emit_progress(int percentage, const QString& message, Json details) const;

private:
    bool is_edit_mode_;
    Progress progress_;
};
