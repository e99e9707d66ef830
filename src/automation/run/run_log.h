#pragma once

#include "foundation/json.h"

#include <QString>
#include <QStringList>

#include <functional>

/// What a run says of itself: entries of the automation log, console lines, and its progress.
class RunLog {
public:
    using Progress = std::function<void(int percentage, const QString& message)>;

    RunLog(bool is_edit_mode, Progress progress);

    std::function<void(const QString& text)> on_warning;  ///< hears what could not be done as the card says

    void log(const QString& level, const QString& message, const Json& details = {}) const;

    /// Tells the user, on the card and in the automation log, what could not be done as the card says.
    void warn(const QString& text) const;
    /// The same, where the log keeps an entry with details instead of the text.
    void warn(const QString& text, const QString& entry, const Json& details) const;

    void note(const QString& text) const;  ///< for the console alone: it changes nothing for the user

    void debug_edit(const QString& message) const;  ///< a console line in edit mode, nothing otherwise
    void emit_progress(int percentage, const QString& message, Json details);
    void show(const QString& message);  ///< progress that gets no further

private:
    bool is_edit_mode_;
    Progress progress_;
    int percentage_ = 0;
};

/// Keeps back what the user would hear of an attempt, until it is known whether the attempt counts.
class HeldWarnings {
public:
    explicit HeldWarnings(RunLog& log);
    ~HeldWarnings();  ///< tells what was not dropped
    Q_DISABLE_COPY_MOVE(HeldWarnings)

    void drop() { texts_.clear(); }

private:
    RunLog& log_;
    std::function<void(const QString& text)> tell_;
    QStringList texts_;
};
