#include "widgets/wheel.h"

#include <QEvent>
#include <QWidget>

namespace {

class WheelGuard : public QObject {
public:
    WheelGuard(QWidget* control, bool allows_focused) : QObject(control), allows_focused_(allows_focused) {
        // Prevents the wheel from focusing the control, which Qt would do before it calls the event filter.
        if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
        control->installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Wheel) return false;
        if (allows_focused_ && static_cast<QWidget*>(watched)->hasFocus()) return false;
        event->ignore();  // passes the event on to the surrounding scroll area
        return true;
    }

private:
    bool allows_focused_;
};

}  // namespace

void ignore_wheel(QWidget* control) { new WheelGuard(control, false); }

void ignore_wheel_without_focus(QWidget* control) { new WheelGuard(control, true); }
