#include "automation/run_control.h"

#include <chrono>
#include <thread>

bool RunControl::cancel(const QString& reason) {
    const std::lock_guard lock(mutex_);
    if (stop_.stop_requested()) return false;
    reason_ = reason;  // first: whoever sees the request reads the right words
    return stop_.request_stop();
}

void RunControl::pause() {
    const std::lock_guard lock(mutex_);
    paused_ = paused_ || !stop_.stop_requested();
}

void RunControl::resume() {
    const std::lock_guard lock(mutex_);
    paused_ = false;
}

void RunControl::set_thread(const QString& thread) {
    const std::lock_guard lock(mutex_);
    thread_ = thread;
}

QString RunControl::thread() const {
    const std::lock_guard lock(mutex_);
    return thread_;
}

bool RunControl::is_paused() const {
    const std::lock_guard lock(mutex_);
    return paused_;
}

QString RunControl::cancel_reason() const {
    const std::lock_guard lock(mutex_);
    return reason_;
}

void RunControl::check() const {
    while (is_paused() && !is_cancelled()) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    if (is_cancelled()) throw OperationCancelledError(cancel_reason());
}
