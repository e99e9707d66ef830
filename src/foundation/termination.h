#pragma once

#include <functional>

class QObject;

/// Calls `callback` in the event loop when the user logs off or presses Ctrl+C in a terminal, or another program asks
/// this one to terminate. Without this function, the process would end immediately and leave its browser running. A
/// second request of the same kind ends the process immediately. On Windows, calls `callback` only when the program
/// quits, whether normally or because the user logs off.
void on_termination_request(QObject& context, std::function<void()> callback);

/// Ends the process without running any destructors, not even those of libraries.
[[noreturn]] void exit_immediately(int code);

/// Call this at the end of main(). Returns `code`, but on Windows ends the process instead: destructors of the C++
/// library could wait forever for a lock held by a thread that the system has already terminated.
int exit_from_main(int code);
