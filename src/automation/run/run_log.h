#pragma once

#include "foundation/json.h"

#include <QString>
#include <QStringList>

#include <functional>

/// Output of a run: entries of the automation log, console lines and the progress.
class RunLog {
public:
    using Progress = std::function<void(int percentage, const QString& message)>;

    RunLog(bool is_edit_mode, Progress progress);

    std::function<void(const QString& text)> on_warning;  ///< receives the warnings for the user

    void log(const QString& level, const QString& message, const Json& details = {}) const;

    /// Passes a warning to `on_warning` and adds it to the automation log.
    void warn(const QString& text) const;
    /// Passes `text` to `on_warning`, and adds `entry` with its details to the automation log.
    void warn(const QString& text, const QString& entry, const Json& details) const;

    void print_info(const QString& text) const;  ///< prints to the console, but not to the automation log

    void debug_edit(const QString& message) const;  ///< prints to the console, but only if the run edits a design
    void emit_progress(int percentage, const QString& message, Json details);
    void show(const QString& message);  ///< updates the progress message, but not the percentage

private:
    bool is_edit_mode_;
    Progress progress_;
    int percentage_ = 0;
};

/// Buffer for the warnings of one attempt, which can be dropped if the run tries again.
class DeferredWarnings {
public:
    explicit DeferredWarnings(RunLog& log);
    ~DeferredWarnings();  ///< passes the warnings to the log's previous `on_warning`
    Q_DISABLE_COPY_MOVE(DeferredWarnings)

    void discard() { texts_.clear(); }

private:
    RunLog& log_;
    std::function<void(const QString& text)> on_warning_;
    QStringList texts_;
};
