#pragma once

#include "foundation/json.h"

#include <QList>
#include <QMutex>
#include <QObject>
#include <QString>
#include <QStringList>

/// Entry of the automation log. `details` keeps the order in which its values were added.
struct LogEntry {
    QString timestamp;  ///< local time to the millisecond
    QString level;
    QString source;
    QString message;
    Json details = Json::object();
};
Q_DECLARE_METATYPE(LogEntry)

/// Log of browser runs and other events, which any thread may write to. Each entry is kept in memory, appended to the
/// session's file as a line of JSON, and announced with a signal. If the file can't be written, the debug log says so.
class AutomationLog : public QObject {
    Q_OBJECT

public:
    /// Returns the program's log. It is never destroyed, because detached threads may write to it until the process
    /// ends.
    static AutomationLog& instance();

    static void log(const QString& level, const QString& source, const QString& message, const Json& details = {});

    explicit AutomationLog(QString directory);

    void record(const LogEntry& entry);

    /// Continues the current session if its file still exists. Otherwise, starts an empty one, or throws on failure.
    void start_session();

    QList<LogEntry> entries(qsizetype from = 0) const;  ///< entries of this session, starting at index `from`
    QString session_file() const;

    QStringList session_files() const;  ///< paths of all session files, newest first; throws if they can't be listed

    // These functions block new entries while they change files. They throw on failure, except that
    // delete_all_sessions() returns the names of files that it can't delete.
    void clear_session();
    void delete_session(const QString& path);
    struct Deletion {
        int count = 0;
        QStringList failed;  ///< names of the files that could not be deleted
    };
    Deletion delete_all_sessions();  ///< also deletes the current session's file, so call start_session() afterwards

    /// Reads the entries of a session file, oldest first. Throws std::exception if the file can't be opened or a line
    /// is damaged. An incomplete last line is ignored, because writing may have been interrupted.
    static QList<LogEntry> read_session(const QString& path);

signals:
    void log_updated(const LogEntry& entry);

private:
    QString ensure_session_file();
    QString new_session_path() const;

    const QString directory_;
    mutable QMutex mutex_;  ///< guards the entries, the current file's path and all writes to session files
    QList<LogEntry> entries_;
    QString session_file_;
};
