#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

/// Runs the event loop until the condition holds and gives the longest turn in milliseconds.
template <typename Condition>
double run_until(Condition condition) {
    double longest = 0;
    while (!condition()) {
        QElapsedTimer turn;
        turn.start();
        QCoreApplication::processEvents();
        longest = std::max(longest, static_cast<double>(turn.nsecsElapsed()) / 1e6);
    }
    return longest;
}

/// Keeps the runs' console lines out of the results.
class Silence {
public:
    Silence() : console_(dup(STDOUT_FILENO)) {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDOUT_FILENO);
        close(nowhere);
    }
    ~Silence() {
        dup2(console_, STDOUT_FILENO);
        close(console_);
    }
    Silence(const Silence&) = delete;
    Silence& operator=(const Silence&) = delete;

private:
    int console_;
};
