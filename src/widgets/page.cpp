#include "widgets/page.h"

#include <QScrollArea>
#include <QShowEvent>

/// Qt scrolls to a control only when Tab came from inside the same scroll area.
void Page::entered_backwards() {
    for (QWidget* around = focusWidget(); around && around != this; around = around->parentWidget())
        if (auto* const area = qobject_cast<QScrollArea*>(around)) area->ensureWidgetVisible(focusWidget());
}

void Page::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    event->spontaneous() ? restored() : visited();
}
