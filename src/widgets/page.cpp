#include "widgets/page.h"

#include "widgets/number_box.h"

#include <QScrollArea>
#include <QShowEvent>

/// Qt scrolls to a control only when Tab came from inside the same scroll area.
void Page::entered_backwards() {
    for (QWidget* around = focusWidget(); around && around != this; around = around->parentWidget())
        if (auto* const area = qobject_cast<QScrollArea*>(around)) area->ensureWidgetVisible(focusWidget());
}

void Page::finish_typing(Ending ending) {
    for (NumberBox* const box : findChildren<NumberBox*>())
        ending == Ending::ByUser ? box->interpretText() : box->give_up_typing();
}

void Page::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    event->spontaneous() ? restored() : visited();
}
