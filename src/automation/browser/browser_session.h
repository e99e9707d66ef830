#pragma once

#include "webdriver/session.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

/// One Chrome with its driver, shared by everyone who uses or closes it. Closing happens once, in the background, and
/// ends the processes within a bound even when the browser hangs.
class BrowserSession : public std::enable_shared_from_this<BrowserSession> {
public:
    explicit BrowserSession(std::unique_ptr<webdriver::Session> session);

    webdriver::Session& driver() { return *session_; }

    std::atomic_bool is_in_front{false};  ///< it has just started, and its window has taken the keyboard

    /// Begins to close and returns at once. `closed` runs when the browser is gone, on the closing thread, or at once
    /// when it already is. `remark` marks the console line that tells of the end.
    void close(std::function<void()> closed = {}, const QString& remark = {});

    bool is_closing() const;  ///< also true when it is closed
    bool wait_closed(std::chrono::milliseconds limit) const;

private:
    enum class State { Open, Closing, Closed };

    void end(const QString& remark);

    std::unique_ptr<webdriver::Session> session_;
    mutable std::mutex mutex_;
    mutable std::condition_variable changed_;
    State state_ = State::Open;
    std::vector<std::function<void()>> listeners_;
};
