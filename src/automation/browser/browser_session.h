#pragma once

#include "webdriver/session.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

/// Chrome instance with its ChromeDriver, or one of its background tabs. close() doesn't block; if the browser hangs,
/// its processes are killed after a timeout.
class BrowserSession : public std::enable_shared_from_this<BrowserSession> {
public:
    explicit BrowserSession(std::unique_ptr<webdriver::Session> session);

    webdriver::Session& driver() { return *session_; }

    std::atomic_bool took_focus{false};  ///< whether Browser must still report that the window took the focus

    /// Starts closing the browser and returns immediately. `closed` runs on a background thread, or immediately if the
    /// browser is already closed. `remark` is appended to the message that is printed to the console when the browser
    /// has closed.
    void close(std::function<void()> closed = {}, const QString& remark = {});

    bool is_closing() const;  ///< true from the first call of close() on
    bool wait_until_closed(std::chrono::milliseconds limit) const;

private:
    enum class State { Open, Closing, Closed };

    void end(const QString& remark);

    std::unique_ptr<webdriver::Session> session_;
    mutable std::mutex mutex_;
    mutable std::condition_variable changed_;
    State state_ = State::Open;
    std::vector<std::function<void()>> listeners_;
};
