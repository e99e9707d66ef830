#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

/// Runs the event loop until the condition is true. Returns false on timeout. The timeout is long because only a bug
/// should reach it.
template <typename Condition>
bool wait_for(Condition condition, int seconds = 60) {
    const QDeadlineTimer deadline(seconds * 1000LL);
    while (!condition()) {
        if (deadline.hasExpired()) return false;
        // A nested event loop processes events and deferred deletions in the same order as the program does.
        QEventLoop loop;
        QTimer::singleShot(2, &loop, &QEventLoop::quit);
        loop.exec();
    }
    return true;
}
