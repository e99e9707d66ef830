#pragma once

#include <QString>

#include <functional>

/// One line that names the system, for people who help: "Debian GNU/Linux 12 (bookworm) (64bit)".
QString get_readable_system_info();

/// The same for Windows, from the values that its registry holds under "CurrentVersion". It calls version 11 "10"
/// there.
QString describe_windows(const std::function<QString(const QString& value)>& registry, const QString& arch_bits);

QString arch_bits();  ///< "64bit" or "32bit"
