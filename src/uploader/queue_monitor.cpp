#include "uploader/queue_monitor.h"

#include "queue/automation_queue.h"

#include <QEvent>
#include <QGuiApplication>
#include <QLayout>
#include <QScreen>

#include <algorithm>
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
/// When the page is resized, fits the window into the main window again.
bool QueueMonitor::eventFilter(QObject* watched, QEvent* event) {
    if (dialog_ && !event->spontaneous()) {
        if (event->type() == QEvent::Hide) {
            reopens_with_page_ = dialog_->isVisible();
            dialog_->hide();
        } else if (event->type() == QEvent::Show && std::exchange(reopens_with_page_, false)) {
            open_dialog();
        } else if (event->type() == QEvent::Resize && dialog_->isVisible()) {
            // Wait until the page's layout has moved the toolbar.
            QMetaObject::invokeMethod(this, &QueueMonitor::place_dialog, Qt::QueuedConnection);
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

void QueueMonitor::create_dialog() {
    dialog_ = new QueueMonitorDialog(page_);
    connect(dialog_, &QueueMonitorDialog::remove_requested, this, [this](Card* card) {
        queue_.cancel_waiting_card(card);  // does nothing if the card has started in the meantime
        refresh();
    });
    placed_at_ = dialog_->pos();
}

void QueueMonitor::open_dialog() {
    refresh();
    place_dialog();
    dialog_->show();
}

/// Moves the window to where the user has put it. By default, centers it below the toolbar, whose buttons pause and
/// cancel the queue. Keeps the whole window on the screen.
void QueueMonitor::place_dialog() {
    if (!dialog_ || dialog_->isMaximized()) return;
    remember_position();
    QRect room = page_->window()->geometry() & page_->screen()->availableGeometry();
    room.setTop(toolbar_.mapToGlobal(QPoint(0, toolbar_.height())).y());
    QRect frame({}, QLayout::closestAcceptableSize(dialog_, dialog_->sizeHint().boundedTo(room.size())));
    frame.moveCenter(room.center());
    if (user_position_) frame.moveTopLeft(*user_position_);

    const QScreen* const screen = QGuiApplication::screenAt(frame.center());
    const QRect desktop = (screen ? screen : page_->screen())->availableGeometry();
    frame.moveBottomRight({std::min(frame.right(), desktop.right()), std::min(frame.bottom(), desktop.bottom())});
    frame.moveTopLeft({std::max(frame.left(), desktop.left()), std::max(frame.top(), desktop.top())});
    dialog_->setGeometry(frame);
    placed_at_ = frame.topLeft();
}

/// Stores the window's position if the user has moved it.
void QueueMonitor::remember_position() {
    if (!dialog_->isMaximized() && dialog_->pos() != placed_at_) user_position_ = dialog_->pos();
}

void QueueMonitor::refresh() { dialog_->refresh(queue_.overview()); }

void QueueMonitor::discard() {
    if (!dialog_) return;
    remember_position();
    dialog_->close();
    dialog_->deleteLater();
    dialog_.clear();
}
