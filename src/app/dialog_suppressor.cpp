#include "app/dialog_suppressor.h"

#include <QCoreApplication>
#include <QDialog>
#include <QEvent>

DialogBarrier::DialogBarrier() { QCoreApplication::instance()->installEventFilter(this); }

bool DialogBarrier::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Show || watched == let_through_) return false;
    if (auto* const dialog = qobject_cast<QDialog*>(watched)) {
        dialog->setAttribute(Qt::WA_DontShowOnScreen);
        // Not at once: a modal dialog begins to wait only after it has been shown.
        QMetaObject::invokeMethod(dialog, &QDialog::reject, Qt::QueuedConnection);
    }
    return false;
}
