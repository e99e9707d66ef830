#include "settings/price_scroll_area.h"

#include "widgets/scrolling.h"

#include <QScrollBar>
#include <QWheelEvent>

using namespace Qt::StringLiterals;

namespace {

bool can_scroll_down(const QScrollArea* area) {
    return area && area->verticalScrollBar()->value() < area->verticalScrollBar()->maximum();
}

}  // namespace

PriceScrollArea::PriceScrollArea(QWidget* cards) {
    setObjectName(u"PriceScrollArea"_s);
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    setFocusPolicy(Qt::ClickFocus);  // the Tab key skips this area, because its focus would be invisible
    setWidget(cards);
}

void PriceScrollArea::wheelEvent(QWheelEvent* event) {
    if (event->angleDelta().y() < 0 && can_scroll_down(enclosing_scroll_area(*this)))
        event->ignore();
    else
        QScrollArea::wheelEvent(event);
}
