#include "foundation/termination.h"

#include <QCoreApplication>

#include <cstdlib>

#include <windows.h>

/// Calls `callback` on aboutToQuit(). When the user logs off, Qt emits this signal without closing the program's
/// windows, and Windows then ends the process.
void set_termination_handler(QObject& context, std::function<void()> callback) {
    QObject::connect(QCoreApplication::instance(), &QCoreApplication::aboutToQuit, &context, std::move(callback));
}

/// On Windows, std::_Exit() would still run the destructors of all loaded libraries after terminating the other
/// threads. A destructor could then wait forever for a lock that one of these threads held.
void exit_immediately(int code) {
    TerminateProcess(GetCurrentProcess(), static_cast<UINT>(code));
    std::abort();  // never reached; tells the compiler that the function doesn't return
}

int exit_from_main(int code) { exit_immediately(code); }
