#pragma once

#include <QSettings>
#include <QStringList>

/// The login and the API keys in the settings, and settings that depend on a key, such as the selected model. Backups
/// omit them: other computers can't use them, but an attacker who knows this computer's name could decrypt them.
namespace stored_secrets {

QStringList setting_names();

/// Copies this computer's secrets from `current` to `restored`, the settings from a backup. Keeps a secret from the
/// backup only if it can be decrypted and this computer has no readable one. Only backups that were made by older
/// versions of the program contain secrets. Slow: don't call this on the GUI thread.
void keep_local_secrets(QSettings& current, QSettings& restored);

}  // namespace stored_secrets
