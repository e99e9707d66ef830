#pragma once

#include <QObject>
#include <QPointer>

/// While it lives, no dialog appears but the one it lets through: each is turned down before it is shown. It stands
/// while the program closes, when late results of background tasks would still open some that nobody waits for.
class DialogBarrier : public QObject {
public:
    DialogBarrier();

    void let_through(const QObject& dialog) { let_through_ = &dialog; }

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QPointer<const QObject> let_through_;  ///< a late dialog may get the address of a closed one
};
