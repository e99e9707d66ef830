#include "uploader/queue_monitor.h"

#include "uploader/automation_queue.h"

QueueMonitor::QueueMonitor(AutomationQueue& queue, QWidget* page) : QObject(page), queue_(queue), page_(page) {
    connect(&queue, &AutomationQueue::run_all_started, this, &QueueMonitor::show_queue_monitor);
    connect(&queue, &AutomationQueue::all_cancelled, this, &QueueMonitor::discard);
    connect(&queue, &AutomationQueue::state_changed, this, [this] {
        if (dialog_ && dialog_->isVisible()) refresh();
    });
}

void QueueMonitor::show_queue_monitor() {
    if (!dialog_) create_dialog();
    refresh();
    dialog_->show();
    dialog_->raise();
    dialog_->activateWindow();
}

void QueueMonitor::create_dialog() {
    dialog_ = new QueueMonitorDialog(page_);
    connect(dialog_, &QueueMonitorDialog::remove_requested, this, [this](Card* card) {
        queue_.cancel_waiting_card(card);  // it may have started since its row was built
        refresh();
    });
}

void QueueMonitor::refresh() { dialog_->refresh(queue_.overview()); }

void QueueMonitor::discard() {
    if (!dialog_) return;
    dialog_->close();
    dialog_->deleteLater();
    dialog_.clear();
}
