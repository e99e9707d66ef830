#include "automation/run/automation_log.h"

#include "foundation/app_paths.h"
#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>
#include <functional>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

std::runtime_error failure(const QString& text) { return std::runtime_error(text.toStdString()); }

QByteArray to_line(const LogEntry& entry) {
    Json record = Json::object();
    record["timestamp"] = json::from_text(entry.timestamp);
    record["level"] = json::from_text(entry.level);
    record["source"] = json::from_text(entry.source);
    record["message"] = json::from_text(entry.message);
    record["details"] = entry.details.is_object() ? entry.details : Json::object();
    return json::dump_line(record) + files::line_ending().data();
}

LogEntry from_line(const QByteArray& line) {
    const Json record = json::parse(line);
    const auto text = [&record](const char* key) {
        const auto member = record.is_object() ? record.find(key) : record.end();
        if (member == record.end() || !member->is_string()) throw failure(u"a line is not a log entry"_s);
        return json::to_text(*member);
    };
    return {text("timestamp"), text("level"), text("source"), text("message"), record.value("details", Json::object())};
}

void make_folder(const QString& folder) {
    if (!QDir().mkpath(folder)) throw failure(u"the folder %1 cannot be created"_s.arg(folder));
}

void create_if_missing(const QString& path) {
    QFile file(path);
    if (!file.exists() && !file.open(QIODevice::WriteOnly)) throw failure(file.errorString());
}

/// Appends the whole line, or nothing if the disk is full.
void append_line(const QString& path, const QByteArray& line) {
    make_folder(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Append | QIODevice::Unbuffered)) throw failure(file.errorString());
    const qint64 before = file.size();
    if (file.write(line) == line.size()) return;
    const QString reason = file.errorString();
    file.resize(before);
    throw failure(reason);
}

void report_failure(const QString& what, const std::exception& error) {
    append_to_debug_log(u"AutomationLog: failed to %1: "_s.arg(what) + QString::fromUtf8(error.what()));
}

}  // namespace

AutomationLog& AutomationLog::instance() {
    static AutomationLog* const log = [] {
        auto* const created = new AutomationLog(AppPaths::LOGS_DIR());
        // Move the log to the GUI thread: a pool thread may have created it, and the log must outlive that thread.
        if (const auto* const app = QCoreApplication::instance()) created->moveToThread(app->thread());
        return created;
    }();
    return *log;
}

void AutomationLog::log(const QString& level, const QString& source, const QString& message, const Json& details) {
    QString timestamp = clock_time::log_timestamp(clock_time::now());
    timestamp.chop(3);
    instance().record({timestamp, level, source, message, details.is_object() ? details : Json::object()});
}

AutomationLog::AutomationLog(QString directory) : directory_(std::move(directory)) { qRegisterMetaType<LogEntry>(); }

void AutomationLog::record(const LogEntry& entry) {
    {
        const QMutexLocker lock(&mutex_);
        entries_.append(entry);
        try {
            const QString path = ensure_session_file();
            if (!path.isEmpty()) append_line(path, to_line(entry));
        } catch (const std::exception& error) {
            report_failure(u"persist log entry"_s, error);
        }
    }
    emit log_updated(entry);
}

/// Returns the path of the file for the next entry. If the session has no file yet, creates it. Returns an empty path
/// if that fails; the next entry then tries again.
QString AutomationLog::ensure_session_file() {
    if (!session_file_.isEmpty()) return session_file_;
    try {
        make_folder(directory_);
    } catch (const std::exception& error) {
        report_failure(u"prepare log directory"_s, error);
        return {};
    }
    try {
        const QString path = new_session_path();
        create_if_missing(path);
        session_file_ = path;
    } catch (const std::exception& error) {
        report_failure(u"create the session's file"_s, error);
    }
    return session_file_;
}

QString AutomationLog::new_session_path() const {
    const QString time = clock_time::readable_timestamp(clock_time::now());
    return QDir(directory_).filePath(u"log_%1.json"_s.arg(time));
}

void AutomationLog::start_session() {
    log_debug(u"AutomationLog: the sessions are stored in "_s + directory_);
    make_folder(directory_);
    const QMutexLocker lock(&mutex_);
    if (!session_file_.isEmpty() && QFile::exists(session_file_)) {
        log_debug(u"AutomationLog: continuing "_s + session_file_);
        if (!entries_.isEmpty()) return;
        try {
            entries_ = read_session(session_file_);
        } catch (const std::exception& error) {
            report_failure(u"load existing session file"_s, error);
        }
        return;
    }
    const QString path = new_session_path();
    create_if_missing(path);
    session_file_ = path;
    entries_.clear();
    log_debug(u"AutomationLog: started the session "_s + path);
}

QList<LogEntry> AutomationLog::entries(qsizetype from) const {
    const QMutexLocker lock(&mutex_);
    return entries_.mid(from);
}

QString AutomationLog::session_file() const {
    const QMutexLocker lock(&mutex_);
    return session_file_;
}

QStringList AutomationLog::session_files() const {
    if (!QFileInfo(directory_).isReadable()) throw failure(u"%1 cannot be read"_s.arg(directory_));
    QStringList paths;
    for (const QFileInfo& file : QDir(directory_).entryInfoList(QDir::Files | QDir::Hidden))
        if (file.fileName().endsWith(u".json")) paths.append(file.filePath());
    std::ranges::sort(paths, std::greater());
    return paths;
}

void AutomationLog::clear_session() {
    const QMutexLocker lock(&mutex_);
    entries_.clear();
    QFile file(session_file_);
    if (file.exists() && !file.resize(0)) throw failure(file.errorString());
}

void AutomationLog::delete_session(const QString& path) {
    const QMutexLocker lock(&mutex_);
    QFile file(path);
    if (!file.remove()) throw failure(file.errorString());
}

AutomationLog::Deletion AutomationLog::delete_all_sessions() {
    Deletion deletion;
    const QStringList paths = session_files();
    const QMutexLocker lock(&mutex_);
    for (const QString& path : paths) {
        QFile file(path);
        if (file.remove()) {
            ++deletion.count;
            continue;
        }
        deletion.failed.append(QFileInfo(path).fileName());
        console::print(u"Error deleting %1: %2"_s.arg(path, file.errorString()));
    }
    return deletion;
}

QList<LogEntry> AutomationLog::read_session(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw failure(file.errorString());
    QByteArray text = file.readAll();
    text.replace("\r\n", "\n").replace('\r', '\n');

    QList<LogEntry> entries;
    const QList<QByteArray> lines = text.split('\n');
    for (const QByteArray& line : lines) {
        if (line.trimmed().isEmpty()) continue;
        const bool cut_off = &line == &lines.last();
        try {
            entries.append(from_line(line));
        } catch (const std::exception&) {
            if (!cut_off) throw;
        }
    }
    return entries;
}
