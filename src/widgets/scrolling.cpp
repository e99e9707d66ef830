/*
 * Climbs the chain of parents, starting above the widget, so a scroll area never finds itself.
 */
#include "widgets/scrolling.h"

#include <QScrollArea>

QScrollArea* enclosing_scroll_area(const QWidget& widget) {
    QWidget* ancestor = widget.parentWidget();
    while (ancestor && !qobject_cast<QScrollArea*>(ancestor)) ancestor = ancestor->parentWidget();
    return qobject_cast<QScrollArea*>(ancestor);
}
