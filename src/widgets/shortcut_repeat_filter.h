#pragma once

#include <QKeySequence>
#include <QObject>

#include <utility>

/// Tells whether a shortcut's key was pressed anew. Qt marks the repeats of a held key only where the system does: a
/// remote desktop may send them as presses of their own.
class KeyPresses : public QObject {
public:
    KeyPresses(QKeySequence::StandardKey shortcut, QObject* parent);

    bool take_new() { return std::exchange(is_new_, false); }  ///< of each press once

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void note_press(quint64 time);

    const QKeySequence::StandardKey shortcut_;
    int key_ = 0;
    quint32 place_ = 0;  ///< on the keyboard; 0: the system doesn't tell
    bool is_down_ = false;
    bool is_new_ = true;
    quint64 pressed_at_ = 0;   ///< in the system's milliseconds
    quint64 released_at_ = 0;  ///< 0: not yet, or the system doesn't tell
};
