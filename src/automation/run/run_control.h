#pragma once

#include "automation/run/run_pause.h"

#include <QString>

#include <exception>
#include <memory>
#include <mutex>
#include <stop_token>

/// The run stops; its text is the reason that the user reads.
class OperationCancelledError : public std::exception {
public:
    explicit OperationCancelledError(const QString& reason) : reason_(reason), utf8_(reason.toUtf8()) {}
    const QString& reason() const { return reason_; }
    const char* what() const noexcept override { return utf8_.constData(); }

private:
    QString reason_;
    QByteArray utf8_;
};

/// What the user asks of a running card. Any thread may ask; the run finds out at its next check. A cancelled run
/// stays cancelled.
class RunControl {
public:
    explicit RunControl(std::shared_ptr<const RunPause> pause = std::make_shared<const RunPause>())
        : pause_(std::move(pause)) {}

    bool cancel(const QString& reason);  ///< false when the run was already cancelled; its reason then stays

    void set_thread(const QString& thread);  ///< the one that the run is on
    QString thread() const;                  ///< "n/a:n/a" before it has begun

    bool is_cancelled() const { return stop_.stop_requested(); }
    QString cancel_reason() const;

    /// Ends requests to the browser that are under way when the run is cancelled.
    std::stop_token stop_token() const { return stop_.get_token(); }

    /// Waits while there is a pause; throws OperationCancelledError once it is cancelled. For the run's own thread.
    void check() const;

private:
    const std::shared_ptr<const RunPause> pause_;
    mutable std::mutex mutex_;
    std::stop_source stop_;
    QString reason_;
    QString thread_ = QStringLiteral("n/a:n/a");
};
