#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

/// Runs the event loop until the condition is true. Returns the longest turn in milliseconds.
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

/// Redirection of the console output to a file or to nowhere, so that it doesn't mix with the results.
class ConsoleRedirect {
public:
    explicit ConsoleRedirect(const char* file = "/dev/null") : console_(dup(STDOUT_FILENO)) {
        const int elsewhere = open(file, O_WRONLY | O_CREAT | O_TRUNC, 0600);
        dup2(elsewhere, STDOUT_FILENO);
        close(elsewhere);
    }
    ~ConsoleRedirect() {
        dup2(console_, STDOUT_FILENO);
        close(console_);
    }
    ConsoleRedirect(const ConsoleRedirect&) = delete;
    ConsoleRedirect& operator=(const ConsoleRedirect&) = delete;

private:
    int console_;
};
