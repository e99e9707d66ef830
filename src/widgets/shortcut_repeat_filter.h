#pragma once

#include <QKeySequence>
#include <QObject>

#include <utility>

/// Event filter that distinguishes real presses of a shortcut from the repeats of a held key. Qt doesn't mark all
/// repeats: a remote desktop may send them as separate presses.
class ShortcutRepeatFilter : public QObject {
public:
    ShortcutRepeatFilter(QKeySequence::StandardKey shortcut, QObject* parent);

    bool consume_press() { return std::exchange(is_new_, false); }  ///< returns true once for each real press

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void record_press(quint64 time);

    const QKeySequence::StandardKey shortcut_;
    int key_ = 0;
    quint32 scan_code_ = 0;  ///< hardware code of the pressed key; 0 if the system doesn't report it
    bool is_down_ = false;
    bool is_new_ = true;
    quint64 pressed_at_ = 0;   ///< time of the last press in milliseconds, as reported by the system
    quint64 released_at_ = 0;  ///< time of the last release; 0 if unknown
};
