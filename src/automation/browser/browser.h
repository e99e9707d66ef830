#pragma once

#include "automation/browser/browser_failure.h"
#include "automation/browser/browser_session.h"

#include <QObject>

#include <chrono>
#include <functional>
#include <memory>

/// Chrome browser shared by all runs. Call it from the GUI thread only. Except for wait_until_closed(), its functions
/// return immediately. The virtual functions are for test doubles.
class Browser : public QObject {
    Q_OBJECT

public:
    using Ready = std::function<void(std::shared_ptr<BrowserSession>)>;
    using Failed = std::function<void(const BrowserFailure&)>;

    explicit Browser(QObject* parent = nullptr);
    ~Browser() override;

    /// Calls `ready` with the open browser or, if none is open or responds, with a new one. Calls `failed` if no
    /// browser is available. Either function is called later on the GUI thread, or never if `receiver` has been
    /// destroyed by then.
    virtual void obtain(QObject* receiver, Ready ready, Failed failed);

    /// Makes obtain() fail with `reason` until the returned object is released. A browser that finishes starting in the
    /// meantime is closed.
    [[nodiscard]] std::shared_ptr<const QString> make_unavailable(const QString& reason);

    /// Starts closing the browser, if it is open, and returns immediately. If obtain() is called after that, it doesn't
    /// reuse this browser. `reason` is a remark for the console.
    virtual void close(const QString& reason = {});

    /// Closes the browser, even if it is still starting, and then calls `closed`, possibly immediately or on another
    /// thread.
    void close_then(std::function<void()> closed);

    bool is_open() const;
    /// Returns true while the browser is open, starting or closing. One that the user has closed may count as open.
    bool exists() const { return !wait_until_closed(std::chrono::milliseconds::zero()); }

    /// Waits until the browser has closed; returns false on timeout. Also waits for a browser that is still starting:
    /// while the program is shutting down, such a browser is closed as soon as it is open.
    virtual bool wait_until_closed(std::chrono::milliseconds limit) const;

signals:
    void focus_taken();  ///< emitted when the window of a newly started browser has taken the keyboard focus

private:
    struct Shared;
    const std::shared_ptr<Shared> shared_;  ///< state shared with the threads that start a browser
};
