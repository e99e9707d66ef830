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
        if (!(event.buttons() & Qt::LeftButton)) grip_.reset();  // a dialog has taken the release
        if (!grip_ || event.buttons() != Qt::LeftButton) return;
        const QPoint pointer = event.globalPosition().toPoint();
        if (window_.isMaximized()) return restore(pointer);  // it is there only when the pointer moves again
        if (window_.windowHandle()->startSystemMove())
            grip_.reset();
        else
            window_.move(pointer - *grip_);
    }

    /// Not every system restores a maximised window that is pulled. It stays under the pointer, and while the hand only
    /// trembles, as in a double-click, it stays maximised.
    void restore(QPoint pointer) {
        if ((pointer - *grip_ - window_.pos()).manhattanLength() < QApplication::startDragDistance()) return;
        const QSize size = window_.normalGeometry().size();
        grip_->setX(grip_->x() * size.width() / window_.width());
        window_.showNormal();
        window_.setGeometry({pointer - *grip_, size});
    }

    QWidget& window_;
    const Maximized maximized_;
    std::optional<QPoint> grip_;  ///< from the window's corner to the pointer that holds it
};

}  // namespace

void make_draggable(QWidget& window, Maximized maximized) {
    window.installEventFilter(new WindowDrag(window, maximized));
}
