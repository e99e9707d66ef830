#include "uploader/queue_monitor.h"

#include "queue/automation_queue.h"

#include <QEvent>

#include <utility>

QueueMonitor::QueueMonitor(AutomationQueue& queue, QWidget* page, const QWidget& toolbar)
    : QObject(page), queue_(queue), page_(page), toolbar_(toolbar) {
    page->installEventFilter(this);
    connect(&queue, &AutomationQueue::run_all_started, this, &QueueMonitor::show_queue_monitor);
    connect(&queue, &AutomationQueue::all_cancelled, this, &QueueMonitor::discard);
    connect(&queue, &AutomationQueue::state_changed, this, [this] {
        if (dialog_ && dialog_->isVisible()) refresh();
    });
}

/// Hides and shows the monitor window together with the Uploader page, so that the window doesn't cover other pages.
bool QueueMonitor::eventFilter(QObject* watched, QEvent* event) {
    if (dialog_ && !event->spontaneous()) {
        if (event->type() == QEvent::Hide) {
            reopens_with_page_ = dialog_->isVisible();
            dialog_->hide();
        } else if (event->type() == QEvent::Show && std::exchange(reopens_with_page_, false)) {
            refresh();
            dialog_->show();
        }
    }
    return QObject::eventFilter(watched, event);
}

void QueueMonitor::show_queue_monitor() {
    if (!dialog_) create_dialog();
    refresh();
    if (!dialog_->isVisible() && !dialog_->isMaximized()) place_dialog();
    dialog_->show();
    dialog_->raise();
    dialog_->activateWindow();
}

void QueueMonitor::create_dialog() {
    dialog_ = new QueueMonitorDialog(page_);
    connect(dialog_, &QueueMonitorDialog::remove_requested, this, [this](Card* card) {
        queue_.cancel_waiting_card(card);  // does nothing if the card has started in the meantime
        refresh();
    });
}

/// Centers the window below the toolbar, whose buttons pause and cancel the queue.
void QueueMonitor::place_dialog() {
    QRect room = page_->window()->geometry();
    room.setTop(toolbar_.mapToGlobal(toolbar_.rect().bottomLeft()).y());
    QRect frame({}, dialog_->size().boundedTo(room.size()));
    frame.moveCenter(room.center());
    dialog_->setGeometry(frame);
}

void QueueMonitor::refresh() { dialog_->refresh(queue_.overview()); }

void QueueMonitor::discard() {
    if (!dialog_) return;
    dialog_->close();
    dialog_->deleteLater();
    dialog_.clear();
}
