#pragma once

#include "foundation/json.h"

#include <QList>
#include <QMutex>
#include <QObject>
#include <QString>
#include <QStringList>

/// One event of a browser run. `details` keeps the order in which its writer put things in.
struct LogEntry {
    QString timestamp;  ///< local time to the millisecond
    QString level;
    QString source;
    QString message;
    Json details = Json::object();
};
Q_DECLARE_METATYPE(LogEntry)

/// The program-wide record of what browser runs do. Any thread may write; each entry is kept in memory, appended as
/// one JSON line to the session's file, and announced. A failure never reaches the writer: it ends as one line of the
/// debug log.
class AutomationLog : public QObject {
    Q_OBJECT

public:
    /// The one log, made on first use and never destroyed: detached threads write to it until the process has gone.
    static AutomationLog& instance();

    /// The one way to write an entry.
    static void log(const QString& level, const QString& source, const QString& message, const Json& details = {});

    explicit AutomationLog(QString directory);

    void record(const LogEntry& entry);

    /// Goes on with the file that entries already go to, or starts a new one. Throws when there can be none.
    void start_session();

    QList<LogEntry> entries(qsizetype from = 0) const;  ///< of this session
    QString session_file() const;

    QStringList session_files() const;  ///< of all sessions, the newest first; throws when the folder cannot be read

    // Each is done at once for the entries in memory and their file, while others wait to write. What fails throws.
    void clear_session();
    void delete_session(const QString& path);
    struct Deletion {
        int count = 0;
        QStringList failed;  ///< file names
    };
    Deletion delete_all_sessions();  ///< this one, too: start another one afterwards

    /// The entries of a session file, oldest first. A damaged line makes the whole read fail, but for a last one
    /// without its line break: there a write was cut off. Throws std::runtime_error.
    static QList<LogEntry> read_session(const QString& path);

signals:
    void log_updated(const LogEntry& entry);

private:
    QString usable_session_file();
    QString new_session_path() const;

    const QString directory_;
    mutable QMutex mutex_;  ///< guards the list, the path and every write to a session file
    QList<LogEntry> entries_;
    QString session_file_;
};
