#include "app/dialog_suppressor.h"

#include <QCoreApplication>
#include <QDialog>
#include <QEvent>

DialogSuppressor::DialogSuppressor() { QCoreApplication::instance()->installEventFilter(this); }

bool DialogSuppressor::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Show || watched == allowed_) return false;
    if (auto* const dialog = qobject_cast<QDialog*>(watched)) {
        dialog->setAttribute(Qt::WA_DontShowOnScreen);
        // Queued, because a modal dialog starts its event loop only after it has been shown. Rejecting the dialog
        // earlier would not end that loop.
        QMetaObject::invokeMethod(dialog, &QDialog::reject, Qt::QueuedConnection);
    }
    return false;
}
