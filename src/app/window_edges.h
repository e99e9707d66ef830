#pragma once

#include <QObject>
#include <QPoint>
#include <QRect>

class QMouseEvent;
class QWidget;

/// Resizes a window that has no system frame, by drags that start in the band along its edges. The system does
/// it where it can.
class WindowEdges : public QObject {
public:
    explicit WindowEdges(QWidget& window);

    /// Keeps the band free at the right and at the bottom, whatever stands in the content, and shows the resize
    /// cursors.
    void watch(QWidget& content);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool is_in_window(const QObject& object) const;
    Qt::Edges get_resize_direction(QPointF position) const;  ///< no edge outside the band, or while maximised
    static Qt::CursorShape get_cursor_shape(Qt::Edges direction);

    void lay_strips();
    bool begin_resize(const QMouseEvent& press);
    bool follow(const QMouseEvent& move);
    void resize_window(QPointF pointer);
    void end_resize();
    void enter(QWidget& widget);

    QWidget& window_;
    QWidget* content_ = nullptr;
    QWidget* right_strip_ = nullptr;  ///< lies over the content and leaves each press to the window
    QWidget* bottom_strip_ = nullptr;
    Qt::Edges resize_direction_;  ///< none while the window isn't being resized
    QPointF resize_start_pos_;
    QRect resize_start_geometry_;
};
