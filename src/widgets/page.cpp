#include "widgets/page.h"

#include "widgets/number_box.h"

#include <QScrollArea>
#include <QShowEvent>

/// Scrolls to the focused control. Qt does so only if Tab was pressed inside the same scroll area.
void Page::on_backtab_entered() {
    for (QWidget* ancestor = focusWidget(); ancestor && ancestor != this; ancestor = ancestor->parentWidget())
        if (auto* const area = qobject_cast<QScrollArea*>(ancestor)) area->ensureWidgetVisible(focusWidget());
}

void Page::finish_typing(CloseReason reason) {
    for (NumberBox* const box : findChildren<NumberBox*>()) {
        if (reason == CloseReason::ByUser)
            box->interpretText();
        else
            box->revert_edit();
    }
}

void Page::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (event->spontaneous())
        on_restored();
    else
        on_visited();
}
