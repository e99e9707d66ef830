#pragma once

#include <QString>

#include <memory>

class Application;

/// Functions that show the user why the program can't start.
namespace failed_start {

/// Writes a line to standard error. Only the first call has an effect, so that follow-up errors are not printed.
void print_to_console(const QString& text);

/// Shows the text in a message box, except on the offscreen platform. Creates the application object if `app` is null.
void show_in_box(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& text);

}  // namespace failed_start

/// Creates the application object. If no display is available, ends the process with a simple message instead of Qt's
/// technical one.
std::unique_ptr<Application> make_application(int& argc, char** argv);

/// Flushes the logs and ends the process, even if threads are still running.
[[noreturn]] void flush_logs_and_exit(int code);
