#pragma once

#include <QObject>
#include <QString>
#include <QTimer>

#include <functional>
#include <memory>

class Browser;
class CardWorker;

/// Watchdog for Cancel All. It repeats the cancellation until worker and browser have ended or stop() is called.
class CancelWatchdog : public QObject {
    Q_OBJECT

public:
    using CloseBrowser = std::function<void(const QString& reason)>;

    CancelWatchdog(const Browser& browser, CloseBrowser close_browser);

    void schedule(const QString& reason, const std::weak_ptr<CardWorker>& worker = {});
    void stop();

private:
    void on_timeout();

    const Browser& browser_;
    const CloseBrowser close_browser_;
    QTimer timer_;
    QString reason_;
    std::weak_ptr<CardWorker> last_cancelled_worker_;
};
