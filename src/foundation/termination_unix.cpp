#include "foundation/termination.h"

#include <QSocketNotifier>

#include <fcntl.h>
#include <unistd.h>
#include <array>
#include <csignal>
#include <cstdlib>

namespace {

int write_end = -1;

void wake_event_loop(int /*signal*/) {
    const char byte = 0;
    [[maybe_unused]] const auto written = ::write(write_end, &byte, 1);
}

}  // namespace

void set_termination_handler(QObject& context, std::function<void()> callback) {
    // Few functions are safe in a signal handler, so the handler only writes to this pipe, which wakes the event loop.
    std::array<int, 2> pipe_ends{};
    if (::pipe(pipe_ends.data()) != 0) return;
    for (const int descriptor : pipe_ends)
        ::fcntl(descriptor, F_SETFD, FD_CLOEXEC);  // keeps child processes from inheriting the pipe
    write_end = pipe_ends[1];
    auto* const notifier = new QSocketNotifier(pipe_ends[0], QSocketNotifier::Read, &context);
    QObject::connect(notifier, &QSocketNotifier::activated, &context, [notifier, callback = std::move(callback)] {
        notifier->setEnabled(false);
        callback();
    });

    struct sigaction action {};
    action.sa_handler = wake_event_loop;
    action.sa_flags = static_cast<int>(SA_RESTART | SA_RESETHAND);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) ::sigaction(signal, &action, nullptr);

    // An empty handler keeps the program running if the reader of its output has exited, as in "./run | tee log".
    // SIG_IGN would do the same, but child processes would inherit it.
    action.sa_handler = [](int /*signal*/) {};
    action.sa_flags = static_cast<int>(SA_RESTART);
    ::sigaction(SIGPIPE, &action, nullptr);
}

void exit_immediately(int code) { std::_Exit(code); }

int exit_from_main(int code) { return code; }
