/*
 * Queues dialogs and shows them one at a time. A single-shot timer restarts itself while dialogs
 * are waiting; once the user is idle, show_next() attaches an InputBlocker to the first dialog and
 * runs it. The queue deletes each dialog afterwards, so callers must create it with new and not
 * delete it themselves after it has closed.
 */
#include "widgets/deferred_dialogs.h"

#include "foundation/keyboard.h"
#include "widgets/desktop.h"

#include <QApplication>
#include <QDialog>
#include <QEvent>
#include <QPointer>
#include <QTimer>

namespace {

using namespace std::chrono_literals;

constexpr auto INPUT_PAUSE = 1s;

/// Event filter that blocks keys and clicks until a dialog has been visible for a moment. Disabling the dialog instead
/// would gray it out, and screen readers would skip it.
class InputBlocker : public QObject {
public:
    // As a child of the dialog, the blocker is deleted with it, which keeps dialog_ valid. The
    // filter is on the application because keys and clicks usually go to the dialog's child
    // widgets.
    explicit InputBlocker(QDialog& dialog) : QObject(&dialog), dialog_(dialog) {
        unblock_timer_.setSingleShot(true);
        unblock_timer_.callOnTimeout(this, [this] {
            qApp->removeEventFilter(this);  // removed here, since a nested event loop can delay deleteLater()
            deleteLater();
        });
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (!watched->isWidgetType() || static_cast<const QWidget*>(watched)->window() != &dialog_) return false;
        switch (event->type()) {
            // The pause counts from the first paint, when there is something to see. Further
            // paints don't extend it.
            case QEvent::Paint:
                if (!unblock_timer_.isActive()) unblock_timer_.start(INPUT_PAUSE);
                return false;
            case QEvent::KeyPress:
            case QEvent::KeyRelease:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseButtonRelease:
                return true;
            // A spontaneous close comes from the window system, for example from the title bar,
            // and is refused. A close() call by the program passes.
            case QEvent::Close:
                event->setAccepted(!event->spontaneous());
                return event->spontaneous();
            default:
                return false;
        }
    }

private:
    const QDialog& dialog_;
    QTimer unblock_timer_;
};

class DialogQueue : public QObject {
public:
    explicit DialogQueue(QObject* parent) : QObject(parent) {
        timer_.setSingleShot(true);
        timer_.callOnTimeout(this, &DialogQueue::show_next);
    }

    void add(QDialog* dialog) {
        dialogs_.append(dialog);
        if (!timer_.isActive()) timer_.start(0ms);
    }

private:
    void show_next() {
        dialogs_.removeAll(nullptr);
        if (dialogs_.isEmpty()) return;
        // Started before the checks, so that an early return only postpones the dialog by 100 ms.
        // It also fires while a dialog is running, but then the modal check ends the attempt.
        timer_.start(100ms);
        if (QApplication::activeModalWidget() || QApplication::activePopupWidget() ||
            !keyboard::is_idle_for(INPUT_PAUSE))
            return;
        // Leaves the queue before it runs, so that a nested call can't show it twice. If its
        // parent deletes it meanwhile, the QPointer becomes null and the delete below does
        // nothing.
        const QPointer<QDialog> dialog = dialogs_.takeFirst();
        new InputBlocker(*dialog);
        desktop().run_dialog(*dialog);
        delete dialog;
    }

    QList<QPointer<QDialog>> dialogs_;
    QTimer timer_;
};

}  // namespace

void deferred_dialogs::show(QDialog* dialog) {
    static const QPointer<DialogQueue> queue = new DialogQueue(qApp);
    queue->add(dialog);
}
