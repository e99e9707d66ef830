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

constexpr auto PAUSE = 1s;

/// Keeps keys and clicks from a dialog until it has been in view for a moment. A disabled dialog would be grey, and a
/// screen reader would pass over it.
class DeafMoment : public QObject {
public:
    explicit DeafMoment(QDialog& dialog) : QObject(&dialog), dialog_(dialog) {
        end_.setSingleShot(true);
        end_.callOnTimeout(this, [this] {
            qApp->removeEventFilter(this);  // its deletion waits while another timer's slot runs events of its own
            deleteLater();
        });
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (!watched->isWidgetType() || static_cast<const QWidget*>(watched)->window() != &dialog_) return false;
        switch (event->type()) {
            case QEvent::Paint:
                if (!end_.isActive()) end_.start(PAUSE);
                return false;
            case QEvent::KeyPress:
            case QEvent::KeyRelease:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseButtonRelease:
                return true;
            case QEvent::Close:
                event->setAccepted(!event->spontaneous());
                return event->spontaneous();
            default:
                return false;
        }
    }

private:
    const QDialog& dialog_;
    QTimer end_;
};

class WaitingDialogs : public QObject {
public:
    explicit WaitingDialogs(QObject* parent) : QObject(parent) {
        timer_.setSingleShot(true);
        timer_.callOnTimeout(this, &WaitingDialogs::show_next);
    }

    void add(QDialog* dialog) {
        dialogs_.append(dialog);
        if (!timer_.isActive()) timer_.start(0ms);
    }

private:
    void show_next() {
        dialogs_.removeAll(nullptr);
        if (dialogs_.isEmpty()) return;
        timer_.start(100ms);
        if (QApplication::activeModalWidget() || QApplication::activePopupWidget() || !keyboard::rests_for(PAUSE))
            return;
        const QPointer<QDialog> dialog = dialogs_.takeFirst();
        new DeafMoment(*dialog);
        desktop().run_dialog(*dialog);
        delete dialog;
    }

    QList<QPointer<QDialog>> dialogs_;
    QTimer timer_;
};

}  // namespace

void unasked_dialogs::show(QDialog* dialog) {
    static const QPointer<WaitingDialogs> waiting = new WaitingDialogs(qApp);
    waiting->add(dialog);
}
