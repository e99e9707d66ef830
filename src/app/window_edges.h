#pragma once

#include <QObject>
#include <QPoint>
#include <QRect>

class QMouseEvent;
class QWidget;

/// Lets the user resize a frameless window by dragging its edges. Uses the system's own resize operation where
/// available.
class WindowEdges : public QObject {
public:
    explicit WindowEdges(QWidget& window);

    /// Enables resizing and the resize cursors. Covers the right and bottom edges of `content` with strips, so that its
    /// widgets don't receive the mouse presses there.
    void watch(QWidget& content);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool is_in_window(const QObject& object) const;
    /// Returns the edges that the user can drag at `position`. Empty outside the resize margin and while the window is
    /// maximized.
    Qt::Edges get_resize_direction(QPointF position) const;
    static Qt::CursorShape get_cursor_shape(Qt::Edges direction);

    void place_strips();
    bool begin_resize(const QMouseEvent& press);
    bool handle_mouse_move(const QMouseEvent& move);
    void resize_window(QPointF pointer);
    void end_resize();
    void prepare_widget(QWidget& widget);

    QWidget& window_;
    QWidget* content_ = nullptr;
    /// Transparent widgets that cover the right and bottom edges of the content. They pass mouse presses on to the
    /// window, so that the user can resize it there.
    QWidget* right_strip_ = nullptr;
    QWidget* bottom_strip_ = nullptr;
    Qt::Edges resize_direction_;  ///< edges being dragged; empty if none or if the system resizes the window
    QPointF resize_start_pos_;
    QRect resize_start_geometry_;
};
