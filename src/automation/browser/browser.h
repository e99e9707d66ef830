#pragma once

#include "automation/browser/browser_failure.h"
#include "automation/browser/browser_session.h"

#include <QObject>

#include <chrono>
#include <functional>
#include <memory>

/// The program's one Chrome, kept from card to card. GUI thread only; what takes time happens elsewhere. A test may
/// stand in for it.
class Browser : public QObject {
    Q_OBJECT

public:
    using Ready = std::function<void(std::shared_ptr<BrowserSession>)>;
    using Failed = std::function<void(const BrowserFailure&)>;

    explicit Browser(QObject* parent = nullptr);
    ~Browser() override;

    /// Hands out the open browser if it still answers, else a new one. Answers once, later, unless the receiver has
    /// died.
    virtual void obtain(QObject* receiver, Ready ready, Failed failed);

    /// As long as anybody holds what this gives, nobody gets a browser, and whoever asks for one is told the reason. A
    /// browser that is just being started closes again.
    [[nodiscard]] std::shared_ptr<const QString> refuse_starts(const QString& reason);

    /// Begins to close the browser, if there is one. A closing browser is never handed out again.
    virtual void close(const QString& reason = {});

    /// The same, also for a browser that is just being started. `closed` runs when no browser is left, perhaps at once
    /// and perhaps on another thread.
    void close_then(std::function<void()> closed);

    bool is_open() const;
    bool exists() const { return !wait_closed(std::chrono::milliseconds::zero()); }  ///< also while it starts or closes

    /// For the program's end: also waits for a browser that is just being started, which then closes by itself.
    virtual bool wait_closed(std::chrono::milliseconds limit) const;

signals:
    void came_to_front();  ///< by its start, while the user was in this program

private:
    struct Shared;
    const std::shared_ptr<Shared> shared_;  ///< with the threads that start a browser
};
