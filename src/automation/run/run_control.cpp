#include "automation/run/run_control.h"

bool RunControl::cancel(const QString& reason) {
    const std::lock_guard lock(mutex_);
    if (stop_.stop_requested()) return false;
    reason_ = reason;
    return stop_.request_stop();
}

void RunControl::set_thread(const QString& thread) {
    const std::lock_guard lock(mutex_);
    thread_ = thread;
}

QString RunControl::thread() const {
    const std::lock_guard lock(mutex_);
    return thread_;
}

QString RunControl::cancel_reason() const {
    const std::lock_guard lock(mutex_);
    return reason_;
}

void RunControl::check() {
    const auto start = std::chrono::steady_clock::now();
    pause_->wait_until_resumed(stop_token());
    time_paused_ += std::chrono::steady_clock::now() - start;
    if (is_cancelled()) throw OperationCancelledError(cancel_reason());
}
