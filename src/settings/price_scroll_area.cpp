#include "settings/price_scroll_area.h"

#include <QScrollBar>
#include <QWheelEvent>

using namespace Qt::StringLiterals;

namespace {

bool can_scroll_down(const QScrollArea* area) {
    return area && area->verticalScrollBar()->value() < area->verticalScrollBar()->maximum();
}

QScrollArea* area_around(const QWidget& widget) {
    QWidget* around = widget.parentWidget();
    while (around && !qobject_cast<QScrollArea*>(around)) around = around->parentWidget();
    return qobject_cast<QScrollArea*>(around);
}

}  // namespace

PriceScrollArea::PriceScrollArea(QWidget* cards) {
    setObjectName(u"PriceScrollArea"_s);
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    setFocusPolicy(Qt::ClickFocus);  // Tab would halt where nothing shows it
    setWidget(cards);
}

void PriceScrollArea::wheelEvent(QWheelEvent* event) {
    if (event->angleDelta().y() < 0 && can_scroll_down(area_around(*this)))
        event->ignore();
    else
        QScrollArea::wheelEvent(event);
}
