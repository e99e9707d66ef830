#pragma once

#include <QString>

#include <memory>

class Application;

/// What the user learns when there will be no window.
namespace failed_start {

/// Writes one line to standard error, however many things go wrong after the first.
void tell_on_console(const QString& text);

/// The same in a message box, where somebody can see one. Makes the application object that it needs if there is none.
void tell_in_box(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& text);

}  // namespace failed_start

/// Makes the application object. Without a display it says so and ends the process; Qt itself would abort it, with
/// advice meant for programmers.
std::unique_ptr<Application> make_application(int& argc, char** argv);

/// Ends the process at once, whatever still runs in it.
[[noreturn]] void end_process(int code);
