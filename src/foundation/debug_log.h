#pragma once

#include <QString>

/// The diagnostic trace of one run: a text file that a writer thread fills, so that no caller waits for the disk.
/// None of these ever throws, and any thread may call them.
void log_debug(const QString& message);
void log_warning(const QString& message);
void log_fatal(const QString& message);
void log_exception(const QString& context);  ///< call it while handling the exception that it is to describe
void append_to_debug_log(const QString& message);

/// Prints "[ERROR] message: context" to the console. Callers give the place first and the reason second.
void log_error(const QString& message, const QString& context = QStringLiteral("None"));

/// What std::current_exception() says of itself: its kind and its message.
QString describe_current_exception();

namespace debug_log {

void start();    ///< starts the writer and empties the last run's file; called once, by load_program()
void close();    ///< writes what is queued, waits at most half a second
QString path();  ///< where the file is, for messages to the user

}  // namespace debug_log
