#pragma once

#include <QString>

#include <exception>

// The debug log is a text file with a diagnostic trace of one run. A writer thread fills it, so that callers never wait
// for the disk. Logging is thread-safe and never throws.

void log_debug(const QString& message);
void log_warning(const QString& message);
void log_fatal(const QString& message);
void log_exception(const QString& context);  ///< logs the exception being handled; call in a catch block
void append_to_debug_log(const QString& message);

/// Prints "[ERROR] message: context" to the console.
void log_error(const QString& message, const QString& context = QStringLiteral("None"));

QString type_name(const std::exception& error);  ///< returns the name of the error's class

/// Returns the type and message of the exception being handled.
QString describe_current_exception();

namespace debug_log {

void start();  ///< starts the writer thread and clears the log of the previous run; call once
void close();  ///< writes the remaining entries; waits at most half a second
QString path();

}  // namespace debug_log
