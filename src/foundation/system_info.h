#pragma once

#include <QString>

#include <functional>

/// Returns a description of the system, such as "Debian GNU/Linux 12 (bookworm) (64bit)".
QString get_readable_system_info();

/// Returns the description of a Windows system. `registry` reads a value by name from the registry key
/// "CurrentVersion". Corrects the product name, because the registry may contain "Windows 10" even on Windows 11.
QString describe_windows(const std::function<QString(const QString& value)>& registry, const QString& arch_bits);

QString arch_bits();  ///< "64bit" or "32bit"
