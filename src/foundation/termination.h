#pragma once

#include <functional>

class QObject;

/// Calls `callback` in the event loop when the process is asked to terminate: by a logoff, by Ctrl+C in a terminal or
/// by another program. Without this function, the process would end immediately and leave its browser running. A second
/// request of the same kind ends the process immediately.
///
/// On Windows, a logoff is the only such request that is handled. There, `callback` is also called when the program
/// quits normally.
void set_termination_handler(QObject& context, std::function<void()> callback);

/// Ends the process without running any destructors, not even those of libraries.
[[noreturn]] void exit_immediately(int code);

/// Call this at the end of main(). Returns `code`, but on Windows ends the process instead: destructors of the C++
/// library could wait forever for a lock held by a thread that the system has already terminated.
int exit_from_main(int code);
