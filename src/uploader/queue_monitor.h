#pragma once

#include "uploader/queue_monitor_dialog.h"

#include <QObject>

class AutomationQueue;

/// Controller of the queue monitor window, which opens on request or when Run All starts, and closes on Cancel All. The
/// window is hidden when the user leaves the Uploader page.
class QueueMonitor : public QObject {
    Q_OBJECT

public:
    /// `page` becomes the parent of the monitor window, which opens below `toolbar`.
    QueueMonitor(AutomationQueue& queue, QWidget* page, const QWidget& toolbar);

    void show_queue_monitor();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void create_dialog();
    void open_dialog();
    void refresh();

    AutomationQueue& queue_;
    QWidget* const page_;
    const QWidget& toolbar_;
    QueueMonitorDialog* dialog_ = nullptr;  ///< created when it is first shown
    bool reopens_with_page_ = false;        ///< whether the window was open when the user left the page
};
