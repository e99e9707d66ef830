#include "app/application.h"

#include "foundation/debug_log.h"
#include "foundation/keyboard.h"

#include <QEvent>

using namespace Qt::StringLiterals;

bool Application::notify(QObject* receiver, QEvent* event) {
    const int type = event->type();
    if (type == QEvent::KeyPress && event->spontaneous()) keyboard::record_key_press();
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        // Logs only the type of the event, not its receiver, which the handler may have deleted.
        log_exception(u"event handler (type %1)"_s.arg(type));
        return false;
    }
}
