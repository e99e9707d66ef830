#include "foundation/debug_log.h"

#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/user_folders.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <typeinfo>

#if __has_include(<cxxabi.h>)
#include <cxxabi.h>
#endif

using namespace Qt::StringLiterals;

namespace {

class AsyncDebugLogger {
public:
    explicit AsyncDebugLogger(QString path) : path_(std::move(path)) {
        std::thread([this] { run(); }).detach();
    }

    void write(QString message) {
        {
            const std::lock_guard lock(mutex_);
            if (closed_ || failed_) return;
            queue_.push_back(std::move(message));
        }
        filled_.notify_one();
    }

    void close() {
        std::unique_lock lock(mutex_);
        if (closed_) return;
        closed_ = true;
        filled_.notify_one();
        ended_changed_.wait_for(lock, std::chrono::milliseconds(500), [this] { return ended_; });
    }

private:
    /// Waits for the next entry and returns it. Returns std::nullopt once the log is closed and all entries have been
    /// returned.
    std::optional<QString> next_entry() {
        std::unique_lock lock(mutex_);
        filled_.wait(lock, [this] { return closed_ || !queue_.empty(); });
        if (queue_.empty()) return std::nullopt;
        QString message = std::move(queue_.front());
        queue_.pop_front();
        return message;
    }

    void write_file() {
        const QString folder = QFileInfo(path_).path();
        if (!QDir().mkpath(folder)) throw std::runtime_error("cannot create the folder " + folder.toStdString());
        QFile file(path_);
        const auto append = [&file](const QString& line) {
            const QByteArray bytes = line.toUtf8() + '\n';
            if (file.write(bytes) < 0 || !file.flush()) throw std::runtime_error(file.errorString().toStdString());
        };
        if (!file.open(QIODevice::WriteOnly | QIODevice::Truncate | QIODevice::Text))
            throw std::runtime_error(file.errorString().toStdString());
        append(u"--- New run: %1 ---"_s.arg(clock_time::iso_timestamp(clock_time::now())));
        while (const std::optional<QString> message = next_entry()) append(*message);
    }

    void run() {
        try {
            write_file();
        } catch (const std::exception& error) {
            console::print(u"[debug-log-init-error] "_s + QString::fromUtf8(error.what()));
            const std::lock_guard lock(mutex_);
            failed_ = true;
            queue_.clear();
        }
        {
            const std::lock_guard lock(mutex_);
            ended_ = true;
        }
        ended_changed_.notify_all();
    }

    const QString path_;
    std::mutex mutex_;
    std::condition_variable filled_;
    std::condition_variable ended_changed_;
    std::deque<QString> queue_;
    bool closed_ = false;
    bool failed_ = false;
    bool ended_ = false;
};

// Never deleted, because its detached writer and other threads use it until the process exits.
AsyncDebugLogger* logger = nullptr;

QString resolve_path() {
    QString base = user_folders::local_data();
    if (base.isEmpty()) base = user_folders::home();
    return QDir::toNativeSeparators(base + u"/Vantrelle/debug_log.txt"_s);
}

}  // namespace

namespace debug_log {

QString path() {
    static const QString resolved = resolve_path();
    return resolved;
}

void start() {
    if (!logger) logger = new AsyncDebugLogger(path());
}

void close() {
    if (logger) logger->close();
}

}  // namespace debug_log

QString type_name(const std::exception& error) {
#if __has_include(<cxxabi.h>)
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status), std::free);
    if (status == 0) return QString::fromLatin1(name.get());
#endif
    return QString::fromLatin1(typeid(error).name())
        .remove(QLatin1StringView("class "));  // prefix that MSVC adds to class names
}

QString describe_current_exception() {
    const std::exception_ptr current = std::current_exception();
    if (!current) return u"no exception"_s;
    try {
        std::rethrow_exception(current);
    } catch (const std::exception& error) {
        return type_name(error) + u": "_s + QString::fromUtf8(error.what());
    } catch (...) {
        return u"an exception of unknown type"_s;
    }
}

void append_to_debug_log(const QString& message) {
    try {
        if (logger) logger->write(u'[' + clock_time::log_timestamp(clock_time::now()) + u"] "_s + message);
    } catch (const std::exception& error) {
        console::print(u"[debug-log-error] "_s + QString::fromUtf8(error.what()));
    }
}

void log_debug(const QString& message) { append_to_debug_log(u"DEBUG: "_s + message); }

void log_warning(const QString& message) { append_to_debug_log(u"WARNING: "_s + message); }

void log_fatal(const QString& message) { append_to_debug_log(u"[FATAL ERROR] "_s + message); }

void log_exception(const QString& context) {
    append_to_debug_log(u"ERROR in %1: "_s.arg(context) + describe_current_exception() + u'\n');
}

void log_error(const QString& message, const QString& context) {
    console::print(u"[ERROR] "_s + message + u": "_s + context);
}
