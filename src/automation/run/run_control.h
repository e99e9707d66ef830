#pragma once

#include "automation/run/run_pause.h"

#include <QString>

#include <chrono>
#include <exception>
#include <memory>
#include <mutex>
#include <stop_token>

/// Exception that ends a cancelled run. Its text is the reason for the cancellation.
class OperationCancelledError : public std::exception {
public:
    explicit OperationCancelledError(const QString& reason) : reason_(reason), utf8_(reason.toUtf8()) {}
    const QString& reason() const { return reason_; }
    const char* what() const noexcept override { return utf8_.constData(); }

private:
    QString reason_;
    QByteArray utf8_;
};

/// Control for cancelling one run. Also makes it wait while runs are paused. Any thread may cancel it; the run's next
/// check() then throws. A cancellation can't be undone.
class RunControl {
public:
    explicit RunControl(std::shared_ptr<const RunPause> pause = std::make_shared<const RunPause>())
        : pause_(std::move(pause)) {}

    bool cancel(const QString& reason);  ///< returns false and keeps the first reason if the run was already cancelled

    void set_thread(const QString& thread);  ///< sets the name and ID of the run's thread, for console messages
    QString thread() const;                  ///< name and ID of the run's thread; "n/a:n/a" before the run has started

    bool is_cancelled() const { return stop_.stop_requested(); }
    QString cancel_reason() const;

    /// Returns a token that signals when the run is cancelled.
    std::stop_token stop_token() const { return stop_.get_token(); }

    /// Waits while the run is paused. Throws OperationCancelledError if it is cancelled. Only for the run's thread.
    void check();

    /// Returns the total time for which check() has waited. Only for the run's thread.
    std::chrono::steady_clock::duration time_paused() const { return time_paused_; }

private:
    const std::shared_ptr<const RunPause> pause_;
    mutable std::mutex mutex_;
    std::stop_source stop_;
    QString reason_;
    QString thread_ = QStringLiteral("n/a:n/a");
    std::chrono::steady_clock::duration time_paused_{};
};
