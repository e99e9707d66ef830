#pragma once

#include <QFrame>
#include <QPoint>

#include <optional>

class QPushButton;
class WindowEdges;

/// The strip across the top of the frameless window: logo, title and the three window buttons. Dragging it moves the
/// window, a double-click maximises or restores it. Presses in the band along the window's edges go on to the window.
class CustomTitleBar : public QFrame {
    Q_OBJECT

public:
    CustomTitleBar(QWidget& window, const WindowEdges& edges);

    void toggle_maximize();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    QPushButton* add_button(const QString& text, const QString& name, const QString& object_name);

    QWidget& window_;
    const WindowEdges& edges_;
    std::optional<QPoint> mouse_pos_;  ///< where the pointer was at the last step of a drag
    QPushButton* maximize_btn_;
};
