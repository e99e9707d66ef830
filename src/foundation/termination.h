#pragma once

#include <functional>

class QObject;

/// Calls `end` in the event loop when the session's end, a terminal's Ctrl+C or another program asks this one to go.
/// Without it the process would die on the spot and leave its browser running. A second request does end it at once.
/// On Windows `end` is also called when the program quits by itself.
void on_end_request(QObject& context, std::function<void()> end);

/// Ends the process without another word: no destructor runs, not even those of libraries.
[[noreturn]] void end_process_now(int code);

/// The last thing that main() returns. On Windows it ends the process at once: the destructors of the C++ library can
/// wait for ever there, for a lock of a thread that the system has already cut off.
int end_of_main(int code);
