/*
 * Closes a Chrome session once, on a detached thread, and tells listeners and waiting threads when
 * it has ended. The state moves from open to closing to closed under the mutex, and close requests
 * made in between only add their listener. A quit that throws also ends in the closed state, so
 * listeners still run.
 */
#include "automation/browser/browser_session.h"

#include "foundation/console.h"

#include <QElapsedTimer>

#include <thread>

using namespace Qt::StringLiterals;

BrowserSession::BrowserSession(std::unique_ptr<webdriver::Session> session) : session_(std::move(session)) {}

void BrowserSession::close(std::function<void()> closed, const QString& remark) {
    std::unique_lock lock(mutex_);
    if (state_ == State::Closed) {
        lock.unlock();
        if (closed) closed();
        return;
    }
    if (closed) listeners_.push_back(std::move(closed));
    if (state_ == State::Closing) return;
    // The thread holds a reference to the session, which therefore survives its last outside
    // owner. The lock is still held, so end() can't set Closed before Closing is written below.
    std::thread([self = shared_from_this(), remark] { self->end(remark); }).detach();
    state_ = State::Closing;
}

void BrowserSession::end(const QString& remark) {
    QElapsedTimer timer;
    timer.start();
    try {
        session_->quit();
        console::print(u"[DEBUG] Browser closed in %1s%2."_s.arg(timer.elapsed() / 1000.0, 0, 'f', 2).arg(remark));
    } catch (const std::exception& error) {
        console::print(u"[DEBUG] driver.quit() raised after cancel%1: "_s.arg(remark) +
                       QString::fromUtf8(error.what()));
    }
    std::vector<std::function<void()>> listeners;
    {
        const std::lock_guard lock(mutex_);
        state_ = State::Closed;
        listeners.swap(listeners_);
    }
    changed_.notify_all();
    for (const auto& listener : listeners) listener();
}

bool BrowserSession::is_closing() const {
    const std::lock_guard lock(mutex_);
    return state_ != State::Open;
}

bool BrowserSession::wait_until_closed(std::chrono::milliseconds limit) const {
    std::unique_lock lock(mutex_);
    return changed_.wait_for(lock, limit, [this] { return state_ == State::Closed; });
}
