/*
 * Lets the user resize a window by dragging its edges, and shows matching cursors. After watch(),
 * an event filter on the whole application sees the mouse events of the window and its children. A
 * press near an edge is handed to the window system; if that fails, the class stores the starting
 * state and resizes the window itself on each move until the button is released. A non-empty
 * `resize_direction_` marks such a resize in progress.
 */
#include "app/window_edges.h"

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>
#include <QWidget>
#include <QWindow>

namespace {

constexpr int RESIZE_MARGIN = 10;
constexpr int RIGHT_STRIP = 5;  // width of the resize strip at the right edge; small enough not to cover scroll bars

}  // namespace

WindowEdges::WindowEdges(QWidget& window) : window_(window) {}

void WindowEdges::watch(QWidget& content) {
    content_ = &content;
    // A plain widget ignores mouse presses, so a press on a strip passes to its parents and can
    // reach the window, where begin_resize() handles it.
    right_strip_ = new QWidget(&content);
    bottom_strip_ = new QWidget(&content);
    place_strips();
    window_.setMouseTracking(true);
    // Children don't inherit mouse tracking. Without it, they get move events only while a button
    // is pressed, and the cursor wouldn't change on hovering.
    for (QWidget* const widget : window_.findChildren<QWidget*>()) widget->setMouseTracking(true);
    QCoreApplication::instance()->installEventFilter(this);
}

void WindowEdges::place_strips() {
    const QRect content = content_->rect();
    // Moves only the left side: a content width of 800 gives a strip from 795 to 799.
    right_strip_->setGeometry(content.adjusted(content.width() - RIGHT_STRIP, 0, 0, 0));
    bottom_strip_->setGeometry(content.adjusted(0, content.height() - RESIZE_MARGIN, 0, 0));
}

// Expects window coordinates. The two axes are tested separately, so corners combine two edges: in
// a window of 1000 x 700, (995, 4) gives top and right. A maximized window has no resize edges.
Qt::Edges WindowEdges::get_resize_direction(QPointF position) const {
    if (window_.isMaximized()) return {};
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
    // Equality, not a bit test, lets corners pass on to the diagonal cursors below.
    if (direction == Qt::TopEdge || direction == Qt::BottomEdge) return Qt::SizeVerCursor;
    if (direction == Qt::LeftEdge || direction == Qt::RightEdge) return Qt::SizeHorCursor;
    const bool is_falling_diagonal =
        direction == (Qt::TopEdge | Qt::LeftEdge) || direction == (Qt::BottomEdge | Qt::RightEdge);
    return is_falling_diagonal ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

bool WindowEdges::begin_resize(const QMouseEvent& press) {
    if (press.button() != Qt::LeftButton) return false;
    const Qt::Edges direction = get_resize_direction(press.position());
    if (!direction) return false;
    // Returns false where the platform doesn't support it. The fields below are then needed for
    // resizing by hand.
    if (window_.windowHandle()->startSystemResize(direction)) return true;
    resize_direction_ = direction;
    resize_start_pos_ = press.globalPosition();
    resize_start_geometry_ = window_.geometry();
    return true;
}

bool WindowEdges::handle_mouse_move(const QMouseEvent& move) {
    // Stops resizing if the mouse button is up. A dialog that has just opened may have received the release event.
    if (!(move.buttons() & Qt::LeftButton)) resize_direction_ = {};
    if (resize_direction_) {
        resize_window(move.globalPosition());
        return true;
    }
    // The event's own position is relative to the widget that received it, which may be a child.
    // The check below is needed because a drag can leave the window, and a position such as y = -5
    // would count as the top edge.
    const QPoint position = window_.mapFromGlobal(move.globalPosition().toPoint());
    if (window_.rect().contains(position)) window_.setCursor(get_cursor_shape(get_resize_direction(position)));
    return false;
}

void WindowEdges::prepare_widget(QWidget& widget) {
    widget.setMouseTracking(true);  // needed for widgets created after watch(), such as cards
    // A scroll bar may lie in the resize margin, but must not show a resize cursor.
    if (qobject_cast<QScrollBar*>(&widget)) widget.setCursor(Qt::ArrowCursor);
}

void WindowEdges::end_resize() {
    resize_direction_ = {};
    window_.setCursor(Qt::ArrowCursor);
}

/// Resizes the window by the distance that the pointer has moved since the mouse press.
void WindowEdges::resize_window(QPointF pointer) {
    const int dx = static_cast<int>(pointer.x() - resize_start_pos_.x());
    const int dy = static_cast<int>(pointer.y() - resize_start_pos_.y());
    const QSize minimum = window_.minimumSize();
    // Starts from the original geometry on each move, so that the pointer and the edge stay
    // together after the minimum size was reached.
    QRect geometry = resize_start_geometry_;

    // right() is left + width - 1. With left 100, width 800 and a minimum of 600, the left edge
    // stops at 899 + 1 - 600 = 300, so the right edge stays in place instead of being pushed.
    if (resize_direction_ & Qt::LeftEdge)
        geometry.setLeft(qMin(geometry.left() + dx, geometry.right() + 1 - minimum.width()));
    if (resize_direction_ & Qt::RightEdge) geometry.setWidth(qMax(geometry.width() + dx, minimum.width()));
    if (resize_direction_ & Qt::TopEdge)
        geometry.setTop(qMin(geometry.top() + dy, geometry.bottom() + 1 - minimum.height()));
    if (resize_direction_ & Qt::BottomEdge) geometry.setHeight(qMax(geometry.height() + dy, minimum.height()));
    window_.setGeometry(geometry);
}

bool WindowEdges::is_in_window(const QObject& object) const {
    // isAncestorOf() is false for widgets in other windows, so dialogs opened from this window are
    // left alone.
    return &object == &window_ || (object.isWidgetType() && window_.isAncestorOf(static_cast<const QWidget*>(&object)));
}

bool WindowEdges::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::Resize:
            if (watched == content_) place_strips();
            break;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            // Accepts only presses that arrive at the window itself, so controls near an edge that
            // handle the press keep working. Qt sends the second of two quick presses as a
            // double-click, which must be able to start a resize too.
            return watched == &window_ && begin_resize(*static_cast<QMouseEvent*>(event));
        case QEvent::MouseMove:
            return is_in_window(*watched) && handle_mouse_move(*static_cast<QMouseEvent*>(event));
        case QEvent::MouseButtonRelease:
            if (is_in_window(*watched) && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) end_resize();
            break;
        case QEvent::Enter:
            if (is_in_window(*watched)) prepare_widget(*static_cast<QWidget*>(watched));
            break;
        case QEvent::Leave:
            // While resizing by hand, the pointer may leave a widget, but the resize cursor must
            // stay.
            if (is_in_window(*watched) && !resize_direction_) window_.setCursor(Qt::ArrowCursor);
            break;
        default:
            break;
    }
    return false;
}
