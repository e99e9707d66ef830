#include "widgets/focus.h"

#include <QWidget>

namespace {

void release_focus(const QWidget& control) {
    QWidget* const parent = control.parentWidget();
    // Unlike QApplication::focusWidget(), the window's focus widget is also set while a dialog or another program is
    // active.
    const QWidget* const focus = control.window()->focusWidget();
    if (parent && focus && (focus == &control || control.isAncestorOf(focus))) parent->setFocus();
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
