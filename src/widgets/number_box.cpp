#include "widgets/number_box.h"

#include "widgets/wheel.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QFocusEvent>

namespace {

/// A dialog that opens by itself, because a listing failed, takes the focus in the middle of a number. The next listing
/// must not go online with the half of it.
class TypingGuard : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::FocusOut && QApplication::activeModalWidget() &&
               static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason;
    }
};

}  // namespace

void set_up_number_box(QAbstractSpinBox& box, const QString& look, const QString& accessible_name) {
    box.setObjectName(look);
    box.setAccessibleName(accessible_name);
    box.setButtonSymbols(QAbstractSpinBox::NoButtons);
    box.setAlignment(Qt::AlignCenter);
    box.setKeyboardTracking(false);
    ignore_wheel_without_focus(&box);
    box.installEventFilter(new TypingGuard(&box));
}
