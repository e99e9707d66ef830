#include "app/application.h"

#include "foundation/debug_log.h"
#include "foundation/keyboard.h"

#include <QEvent>

using namespace Qt::StringLiterals;

bool Application::notify(QObject* receiver, QEvent* event) {
    const int type = event->type();
    if (type == QEvent::KeyPress && event->spontaneous()) keyboard::note_key();
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        // The receiver may have died in its own handler: only the event's type is safe to name.
        log_exception(u"event handler (type %1)"_s.arg(type));
        return false;
    }
}
