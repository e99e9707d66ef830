#include "widgets/shortcut_repeat_filter.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace {
constexpr quint64 NO_HAND_IS_FASTER_MS = 20;  // from letting a key go to pressing it again
}  // namespace

KeyPresses::KeyPresses(QKeySequence::StandardKey shortcut, QObject* parent) : QObject(parent), shortcut_(shortcut) {
    QCoreApplication::instance()->installEventFilter(this);
}

bool KeyPresses::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride) {
        const auto& press = static_cast<const QKeyEvent&>(*event);
        if (press.matches(shortcut_)) {
            key_ = press.key();
            place_ = press.nativeScanCode();
            note_press(press.timestamp());
        }
    } else if (event->type() == QEvent::KeyRelease) {
        const auto& release = static_cast<const QKeyEvent&>(*event);
        // Where letters are not Latin, the key has another name once Ctrl is up.
        const bool is_same = release.key() == key_ || (place_ != 0 && release.nativeScanCode() == place_);
        if (is_same && !release.isAutoRepeat()) {
            is_down_ = false;
            released_at_ = release.timestamp();
        }
    } else if (event->type() == QEvent::ApplicationStateChange) {
        is_down_ = false;  // another program hears of the release
    }
    return QObject::eventFilter(watched, event);
}

/// The same press comes by several times: to a widget, then to those around it.
void KeyPresses::note_press(quint64 time) {
    if (is_down_ && time == pressed_at_) return;
    is_new_ = !is_down_ && (released_at_ == 0 || time - released_at_ >= NO_HAND_IS_FASTER_MS);
    is_down_ = true;
    pressed_at_ = time;
}
