#pragma once

#include <condition_variable>
#include <mutex>
#include <stop_token>

/// Whether the user has paused the automation. The queue decides; whoever runs a card waits here. For any thread.
class RunPause {
public:
    void set(bool is_on);
    bool is_on() const;

    /// Returns when there is no pause, or none any more, or the run is stopped.
    void wait_out(const std::stop_token& stop) const;

private:
    mutable std::mutex mutex_;
    mutable std::condition_variable_any changed_;
    bool is_on_ = false;
};
