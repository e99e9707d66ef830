#pragma once

#include "uploader/queue_monitor_dialog.h"

#include <QObject>
#include <QPointer>

class AutomationQueue;

/// Keeps the queue monitor's window: opens it when Run All starts or the user asks for it, keeps it current, and drops
/// it when everything is cancelled. It hides with its page and comes back with it.
class QueueMonitor : public QObject {
    Q_OBJECT

public:
    /// `page` is the window's parent.
    QueueMonitor(AutomationQueue& queue, QWidget* page);

    void show_queue_monitor();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void create_dialog();
    void refresh();
    void discard();

    AutomationQueue& queue_;
    QWidget* const page_;
    QPointer<QueueMonitorDialog> dialog_;  ///< none until it is first shown
    bool comes_back_ = false;              ///< it was open when the page was left
};
