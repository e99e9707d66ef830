#include "widgets/window_drag.h"

#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

#include <optional>

namespace {

class WindowDrag : public QObject {
public:
    WindowDrag(QWidget& window, Maximized maximized) : QObject(&window), window_(window), maximized_(maximized) {}

    bool eventFilter(QObject*, QEvent* event) override {
        const QEvent::Type type = event->type();
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
            press(*static_cast<QMouseEvent*>(event));
        else if (type == QEvent::MouseMove)
            move(*static_cast<QMouseEvent*>(event));
        else if (type == QEvent::MouseButtonRelease && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
            grip_.reset();
        return false;
    }

private:
    void press(const QMouseEvent& event) {
        const bool can_move = !window_.isMaximized() || maximized_ == Maximized::Moves;
        if (event.button() == Qt::LeftButton && can_move)
            grip_ = event.globalPosition().toPoint() - window_.frameGeometry().topLeft();
    }
    void move(const QMouseEvent& event) {
        if (!(event.buttons() & Qt::LeftButton)) grip_.reset();  // a dialog has taken the release
        if (!grip_ || event.buttons() != Qt::LeftButton) return;
        if (window_.windowHandle()->startSystemMove())
            grip_.reset();
        else
            window_.move(event.globalPosition().toPoint() - *grip_);
    }

    QWidget& window_;
    const Maximized maximized_;
    std::optional<QPoint> grip_;  ///< from the window's corner to the pointer that holds it
};

}  // namespace

void make_draggable(QWidget& window, Maximized maximized) {
    window.installEventFilter(new WindowDrag(window, maximized));
}
