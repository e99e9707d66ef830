#include "uploader/queue_monitor.h"

#include "queue/automation_queue.h"

#include <QEvent>
#include <QScreen>

#include <algorithm>
#include <utility>

QueueMonitor::QueueMonitor(AutomationQueue& queue, QWidget* page, const QWidget& toolbar)
    : QObject(page), queue_(queue), page_(page), toolbar_(toolbar) {
    page->installEventFilter(this);
    connect(&queue, &AutomationQueue::run_all_started, this, &QueueMonitor::show_queue_monitor);
    connect(&queue, &AutomationQueue::all_cancelled, this, [this] {
        reopens_with_page_ = false;
        if (dialog_) dialog_->hide();
    });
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
            open_dialog();
        }
    }
    return QObject::eventFilter(watched, event);
}

void QueueMonitor::show_queue_monitor() {
    if (!dialog_) create_dialog();
    open_dialog();
    dialog_->raise();
    dialog_->activateWindow();
}

/// Creates the window and centers it below the toolbar, whose buttons pause and cancel the queue.
void QueueMonitor::create_dialog() {
    dialog_ = new QueueMonitorDialog(page_);
    connect(dialog_, &QueueMonitorDialog::remove_requested, this, [this](Card* card) {
        queue_.cancel_waiting_card(card);  // does nothing if the card has started in the meantime
        refresh();
    });
    QRect room = page_->window()->geometry();
    room.setTop(toolbar_.mapToGlobal(QPoint(0, toolbar_.height())).y());
    room.setHeight(std::max(room.height(), dialog_->height()));
    dialog_->move(room.center() - dialog_->rect().center());
}

/// Shows the window where the user has left it, but within the screen.
void QueueMonitor::open_dialog() {
    refresh();
    if (!dialog_->isMaximized()) {
        const QRect screen = dialog_->screen()->availableGeometry();
        QRect frame(dialog_->pos(), dialog_->size().boundedTo(screen.size()));
        frame.moveBottomRight({std::min(frame.right(), screen.right()), std::min(frame.bottom(), screen.bottom())});
        frame.moveTopLeft({std::max(frame.left(), screen.left()), std::max(frame.top(), screen.top())});
        dialog_->setGeometry(frame);
    }
    dialog_->show();
}

void QueueMonitor::refresh() { dialog_->refresh(queue_.overview()); }
