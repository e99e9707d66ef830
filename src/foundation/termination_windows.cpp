#include "foundation/termination.h"

#include <QCoreApplication>

#include <cstdlib>

#include <windows.h>

/// When a session ends, Qt closes no window, it only says that the program quits. The process dies right after.
void on_end_request(QObject& context, std::function<void()> end) {
    QObject::connect(QCoreApplication::instance(), &QCoreApplication::aboutToQuit, &context, std::move(end));
}

/// The C library's way would still run the destructors of all loaded libraries, beside threads that were cut off
/// anywhere: one that held a lock would keep the process for ever.
void end_process_now(int code) {
    TerminateProcess(GetCurrentProcess(), static_cast<UINT>(code));
    std::abort();  // never reached
}

int end_of_main(int code) { end_process_now(code); }
