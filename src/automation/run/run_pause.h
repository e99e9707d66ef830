#pragma once

#include <condition_variable>
#include <mutex>
#include <stop_token>

/// Switch with which the queue pauses its runs. Thread-safe.
class RunPause {
public:
    void set(bool is_on);
    bool is_on() const;
    void wait_until_resumed(const std::stop_token& stop) const;

private:
    mutable std::mutex mutex_;
    mutable std::condition_variable_any changed_;
    bool is_on_ = false;
};
