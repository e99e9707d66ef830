#include "widgets/shortcut_repeat_filter.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace {
constexpr quint64 MIN_REPRESS_MS = 20;  // shortest time in which a person can release a key and press it again
}  // namespace

ShortcutRepeatFilter::ShortcutRepeatFilter(QKeySequence::StandardKey shortcut, QObject* parent)
    : QObject(parent), shortcut_(shortcut) {
    QCoreApplication::instance()->installEventFilter(this);
}

bool ShortcutRepeatFilter::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride) {
        const auto& press = static_cast<const QKeyEvent&>(*event);
        if (press.matches(shortcut_)) {
            key_ = press.key();
            scan_code_ = press.nativeScanCode();
            record_press(press.timestamp());
        }
    } else if (event->type() == QEvent::KeyRelease) {
        const auto& release = static_cast<const QKeyEvent&>(*event);
        // On keyboards with non-Latin letters, the key code changes once Ctrl is released, but the scan code doesn't.
        const bool is_same_key = release.key() == key_ || (scan_code_ != 0 && release.nativeScanCode() == scan_code_);
        if (is_same_key && !release.isAutoRepeat()) {
            is_down_ = false;
            released_at_ = release.timestamp();
        }
    } else if (event->type() == QEvent::ApplicationStateChange) {
        is_down_ = false;  // the user may release the key in another program
    }
    return QObject::eventFilter(watched, event);
}

/// Counts calls with the same timestamp as a single key press, because Qt sends each press to a widget and then to its
/// parents.
void ShortcutRepeatFilter::record_press(quint64 time) {
    if (is_down_ && time == pressed_at_) return;
    is_new_ = !is_down_ && (released_at_ == 0 || time - released_at_ >= MIN_REPRESS_MS);
    is_down_ = true;
    pressed_at_ = time;
}
