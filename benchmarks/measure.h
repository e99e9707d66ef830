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

/// Keeps the runs' console lines out of the results: in a file, if one is named.
class Silence {
public:
    explicit Silence(const char* file = "/dev/null") : console_(dup(STDOUT_FILENO)) {
        const int elsewhere = open(file, O_WRONLY | O_CREAT | O_TRUNC, 0600);
        dup2(elsewhere, STDOUT_FILENO);
        close(elsewhere);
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
