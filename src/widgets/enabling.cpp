#include "widgets/enabling.h"

#include <QWidget>

void set_enabled(QWidget& control, bool enabled) {
    if (!enabled && control.hasFocus()) control.parentWidget()->setFocus();
    control.setEnabled(enabled);
}
