#include "widgets/window_drag.h"

#include <QApplication>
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
        // Stops dragging if the user has released the button over another window, such as a dialog.
        if (!(event.buttons() & Qt::LeftButton)) grip_.reset();
        if (!grip_ || event.buttons() != Qt::LeftButton) return;
        const QPoint pointer = event.globalPosition().toPoint();
        if (window_.isMaximized()) {
            restore(pointer);  // the restored window follows the pointer from the next mouse move on
            return;
        }
        if (window_.windowHandle()->startSystemMove())
            grip_.reset();
        else
            window_.move(pointer - *grip_);
    }

    /// Restores a maximized window that is being dragged, since not every system does so, and keeps it under the
    /// pointer. Small movements, as in a double click, leave it maximized.
    void restore(QPoint pointer) {
        if ((pointer - *grip_ - window_.pos()).manhattanLength() < QApplication::startDragDistance()) return;
        const QSize size = window_.normalGeometry().size();
        grip_->setX(grip_->x() * size.width() / window_.width());
        window_.showNormal();
        window_.setGeometry({pointer - *grip_, size});
    }

    QWidget& window_;
    const Maximized maximized_;
    std::optional<QPoint> grip_;  ///< where the user grabbed the window, relative to its top left corner
};

}  // namespace

void make_draggable(QWidget& window, Maximized maximized) {
    window.installEventFilter(new WindowDrag(window, maximized));
}
