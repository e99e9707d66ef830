#include "automation/run/run_pause.h"

void RunPause::set(bool is_on) {
    {
        const std::lock_guard lock(mutex_);
        is_on_ = is_on;
    }
    changed_.notify_all();
}

bool RunPause::is_on() const {
    const std::lock_guard lock(mutex_);
    return is_on_;
}

void RunPause::wait_until_resumed(const std::stop_token& stop) const {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, stop, [this] { return !is_on_; });
}
