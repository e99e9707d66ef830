#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEvent>
#include <QThread>

/// Runs the event loop until the condition holds; false when it never does. The limit is only for a broken program,
/// so it is generous.
template <typename Condition>
bool wait_for(Condition condition, int seconds = 60) {
    const QDeadlineTimer deadline(seconds * 1000LL);
    while (!condition()) {
        if (deadline.hasExpired()) return false;
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QThread::msleep(2);
    }
    return true;
}
