#pragma once

#include <QObject>
#include <QPointer>

/// Event filter that keeps new dialogs invisible and rejects them, except the one passed to allow(). Used while the
/// program closes: results of background tasks could still open dialogs that would keep the program from closing.
class DialogSuppressor : public QObject {
public:
    DialogSuppressor();

    void allow(const QObject& dialog) { allowed_ = &dialog; }

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// The only dialog that may open. This is a QPointer, because a new dialog could get the address of a deleted one.
    QPointer<const QObject> allowed_;
};
