#include "widgets/wheel.h"

#include <QEvent>
#include <QWidget>

namespace {

class WheelGuard : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Wheel || static_cast<QWidget*>(watched)->hasFocus()) return false;
        event->ignore();  // so that it goes on to the scroll area around the control
        return true;
    }
};

}  // namespace

void ignore_wheel_without_focus(QWidget* control) {
    // The default policy gives a control the focus by the wheel itself, before the guard could see it without.
    control->setFocusPolicy(Qt::StrongFocus);
    control->installEventFilter(new WheelGuard(control));
}
