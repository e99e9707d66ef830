#pragma once

#include "uploader/queue_monitor_dialog.h"

#include <QObject>
#include <QPointer>

class AutomationQueue;

/// Keeps the queue monitor's window: opens it when Run All starts or the user asks for it, keeps it current, and drops
/// it when everything is cancelled.
class QueueMonitor : public QObject {
    Q_OBJECT

public:
    /// `page` is the window's parent.
    QueueMonitor(AutomationQueue& queue, QWidget* page);

    void show_queue_monitor();

private:
    void create_dialog();
    void refresh();
    void discard();

    AutomationQueue& queue_;
    QWidget* const page_;
    QPointer<QueueMonitorDialog> dialog_;  ///< none until it is first shown
};
