#include "app/window_edges.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

namespace {

constexpr int RESIZE_MARGIN = 10;

}  // namespace

WindowEdges::WindowEdges(QWidget& window) : window_(window) {}

void WindowEdges::configure_resize_tracking() {
    window_.setMouseTracking(true);
    for (QWidget* const widget : window_.findChildren<QWidget*>()) widget->setMouseTracking(true);
    QCoreApplication::instance()->installEventFilter(this);
}

Qt::Edges WindowEdges::get_resize_direction(QPointF position) const {
    Qt::Edges direction;
    if (position.y() <= RESIZE_MARGIN)
        direction |= Qt::TopEdge;
    else if (position.y() >= window_.height() - RESIZE_MARGIN)
        direction |= Qt::BottomEdge;
    if (position.x() <= RESIZE_MARGIN)
        direction |= Qt::LeftEdge;
    else if (position.x() >= window_.width() - RESIZE_MARGIN)
        direction |= Qt::RightEdge;
    return direction;
}

Qt::CursorShape WindowEdges::get_cursor_shape(Qt::Edges direction) {
    if (!direction) return Qt::ArrowCursor;
    if (direction == Qt::TopEdge || direction == Qt::BottomEdge) return Qt::SizeVerCursor;
    if (direction == Qt::LeftEdge || direction == Qt::RightEdge) return Qt::SizeHorCursor;
    const bool falling = direction == (Qt::TopEdge | Qt::LeftEdge) || direction == (Qt::BottomEdge | Qt::RightEdge);
    return falling ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

void WindowEdges::press(const QMouseEvent& event) {
    if (event.button() != Qt::LeftButton) return;
    resize_direction_ = get_resize_direction(event.position());
    if (resize_direction_) {
        resizing_ = true;
        resize_start_pos_ = event.globalPosition();
        resize_start_geometry_ = window_.geometry();
    } else {
        drag_position_ = event.globalPosition().toPoint() - window_.frameGeometry().topLeft();
    }
}

void WindowEdges::move(const QMouseEvent& event) {
    if (resizing_)
        resize_window(event.globalPosition());
    else if (event.buttons() == Qt::LeftButton && drag_position_)
        window_.move(event.globalPosition().toPoint() - *drag_position_);
    else
        update_edge_cursor(event.position());
}

void WindowEdges::release(const QMouseEvent& event) {
    if (event.button() == Qt::LeftButton) end_drag();
}

void WindowEdges::end_drag() {
    resizing_ = false;
    resize_direction_ = {};
    drag_position_.reset();
    window_.setCursor(Qt::ArrowCursor);
}

/// Starts each time from the geometry at the press, so the result depends only on where the pointer is now.
void WindowEdges::resize_window(QPointF pointer) {
    const int dx = static_cast<int>(pointer.x() - resize_start_pos_.x());
    const int dy = static_cast<int>(pointer.y() - resize_start_pos_.y());
    const QSize minimum = window_.minimumSize();
    QRect geometry = resize_start_geometry_;

    if (resize_direction_ & Qt::LeftEdge)
        geometry.setLeft(qMin(geometry.left() + dx, geometry.right() + 1 - minimum.width()));
    if (resize_direction_ & Qt::RightEdge) geometry.setWidth(qMax(geometry.width() + dx, minimum.width()));
    if (resize_direction_ & Qt::TopEdge)
        geometry.setTop(qMin(geometry.top() + dy, geometry.bottom() + 1 - minimum.height()));
    if (resize_direction_ & Qt::BottomEdge) geometry.setHeight(qMax(geometry.height() + dy, minimum.height()));
    window_.setGeometry(geometry);
}

bool WindowEdges::is_in_window(const QWidget& widget) const {
    return &widget == &window_ || window_.isAncestorOf(&widget);
}

void WindowEdges::update_edge_cursor(QPointF position) {
    if (!resizing_) window_.setCursor(get_cursor_shape(get_resize_direction(position)));
}

bool WindowEdges::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type != QEvent::MouseMove && type != QEvent::Enter && type != QEvent::Leave) return false;
    auto* const widget = qobject_cast<QWidget*>(watched);
    if (!widget || !is_in_window(*widget)) return false;

    if (type == QEvent::MouseMove) {
        const auto& move = *static_cast<QMouseEvent*>(event);
        // A dialog that opens during a drag takes the release.
        if (resizing_ && !(move.buttons() & Qt::LeftButton)) end_drag();
        const QPoint position = window_.mapFromGlobal(move.globalPosition().toPoint());
        if (window_.rect().contains(position)) update_edge_cursor(position);
    } else if (type == QEvent::Enter) {
        widget->setMouseTracking(true);  // widgets made later, such as new cards
    } else if (!resizing_) {
        window_.setCursor(Qt::ArrowCursor);
    }
    return false;
}
