#include "widgets/wheel.h"

#include <QEvent>
#include <QWidget>

namespace {

class WheelGuard : public QObject {
public:
    WheelGuard(QWidget* control, bool yields_to_focus) : QObject(control), yields_to_focus_(yields_to_focus) {
        // Such a control takes the focus by the wheel itself, before the guard could see it without.
        if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
        control->installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Wheel) return false;
        if (yields_to_focus_ && static_cast<QWidget*>(watched)->hasFocus()) return false;
        event->ignore();  // so that it goes on to the scroll area around the control
        return true;
    }

private:
    bool yields_to_focus_;
};

}  // namespace

void ignore_wheel(QWidget* control) { new WheelGuard(control, false); }

void ignore_wheel_without_focus(QWidget* control) { new WheelGuard(control, true); }
