#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

/// Runs the event loop until the condition holds; false when it never does. The limit is only for a broken program,
/// so it is generous.
template <typename Condition>
bool wait_for(Condition condition, int seconds = 60) {
    const QDeadlineTimer deadline(seconds * 1000LL);
    while (!condition()) {
        if (deadline.hasExpired()) return false;
        // A loop of its own keeps events and deletions in the order in which they came, as in the program.
        QEventLoop loop;
        QTimer::singleShot(2, &loop, &QEventLoop::quit);
        loop.exec();
    }
    return true;
}
