#pragma once

#include <QString>

#include <optional>

/// The Chrome of this computer. One file for each system.
namespace installed_chrome {

/// Such as "131.0.6778.86". Empty when it can't be told, nothing when there is no Chrome. May take a second.
std::optional<QString> version();

/// Whether a Chrome has its data in this folder open.
bool is_using(const QString& profile_folder);

/// Whether it refuses to start with its sandbox: as root, which Windows doesn't have.
bool needs_no_sandbox();

}  // namespace installed_chrome
