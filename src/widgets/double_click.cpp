#include "widgets/double_click.h"

#include <QEvent>
#include <QWidget>

namespace {

class DoubleClickGuard : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override { return event->type() == QEvent::MouseButtonDblClick; }
};

}  // namespace

void ignore_double_click(QWidget* button) { button->installEventFilter(new DoubleClickGuard(button)); }
