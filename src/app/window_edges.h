#pragma once

#include <QObject>
#include <QPoint>
#include <QRect>

#include <optional>

class QMouseEvent;
class QWidget;

/// Moves and resizes a window that has no system frame. A drag that starts in the band along the window's edges
/// resizes it; one that starts elsewhere and reaches the window moves it. The window hands over its mouse events.
class WindowEdges : public QObject {
public:
    explicit WindowEdges(QWidget& window);

    /// Shows the resize cursors over the whole window, also where its child widgets cover it.
    void configure_resize_tracking();

    bool resizing() const { return resizing_; }
    Qt::Edges get_resize_direction(QPointF position) const;  ///< no edge outside the band
    static Qt::CursorShape get_cursor_shape(Qt::Edges direction);

    void press(const QMouseEvent& event);
    void move(const QMouseEvent& event);
    void release(const QMouseEvent& event);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool is_in_window(const QWidget& widget) const;
    void update_edge_cursor(QPointF position);
    void resize_window(QPointF pointer);
    void end_drag();

    QWidget& window_;
    bool resizing_ = false;
    Qt::Edges resize_direction_;
    QPointF resize_start_pos_;
    QRect resize_start_geometry_;
    std::optional<QPoint> drag_position_;  ///< from the frame's corner to the pointer, while a move is armed
};
