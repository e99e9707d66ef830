#include "widgets/focus.h"

#include <QWidget>

namespace {

void release_focus(const QWidget& control) {
    if (control.hasFocus()) control.parentWidget()->setFocus();
}

}  // namespace

void set_enabled(QWidget& control, bool enabled) {
    if (!enabled) release_focus(control);
    control.setEnabled(enabled);
}

void set_visible(QWidget& control, bool visible) {
    if (!visible) release_focus(control);
    control.setVisible(visible);
}
