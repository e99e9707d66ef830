#pragma once

#include <QString>

#include <optional>

/// Chrome installation on this computer. Each operating system has its own source file.
namespace installed_chrome {

/// Returns a version such as "131.0.6778.86", an empty string if it can't be determined, and nullopt if Chrome wasn't
/// found. May take a few seconds.
std::optional<QString> version();

/// Returns whether a running Chrome seems to use this profile folder.
bool is_profile_in_use(const QString& profile_folder);

/// Returns true for root on Linux, because Chrome can then start only without its sandbox.
bool must_disable_sandbox();

}  // namespace installed_chrome
