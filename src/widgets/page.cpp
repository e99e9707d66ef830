#include "widgets/page.h"

#include <QShowEvent>

void Page::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (!event->spontaneous()) visited();
}
