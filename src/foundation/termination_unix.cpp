#include "foundation/termination.h"

#include <QSocketNotifier>

#include <fcntl.h>
#include <unistd.h>
#include <array>
#include <csignal>
#include <cstdlib>

namespace {

int write_end = -1;

void pass_on(int /*signal*/) {
    const char byte = 0;
    [[maybe_unused]] const auto written = ::write(write_end, &byte, 1);
}

}  // namespace

void on_end_request(QObject& context, std::function<void()> end) {
    // A signal handler may do next to nothing, so it only wakes the event loop.
    std::array<int, 2> ends{};
    if (::pipe(ends.data()) != 0) return;
    for (const int end_of_pipe : ends) ::fcntl(end_of_pipe, F_SETFD, FD_CLOEXEC);  // no business of a child process
    write_end = ends[1];
    auto* const notifier = new QSocketNotifier(ends[0], QSocketNotifier::Read, &context);
    QObject::connect(notifier, &QSocketNotifier::activated, &context, [notifier, end = std::move(end)] {
        notifier->setEnabled(false);
        end();
    });

    struct sigaction action {};
    action.sa_handler = pass_on;
    action.sa_flags = static_cast<int>(SA_RESTART | SA_RESETHAND);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) ::sigaction(signal, &action, nullptr);

    // Whoever reads our output may go first, as in "./run | tee log": a line that reaches nobody must not end us. A
    // handler, since child processes would inherit an ignored signal.
    action.sa_handler = [](int /*signal*/) {};
    action.sa_flags = static_cast<int>(SA_RESTART);
    ::sigaction(SIGPIPE, &action, nullptr);
}

void end_process_now(int code) { std::_Exit(code); }

int end_of_main(int code) { return code; }
