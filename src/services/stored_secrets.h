#pragma once

#include <QSettings>
#include <QStringList>

/// The login and the API keys in the settings, and settings that depend on a key, such as the selected model. Backups
/// omit them: other computers can't use them, but an attacker who knows this computer's name could decrypt them.
namespace stored_secrets {

QStringList keys();

/// Replaces the secrets in `restored`, the settings from a backup, with this computer's own from `current`. Only
/// backups of older versions contain secrets. Such a secret is kept if it can be decrypted and this computer has no
/// readable one of its own. Slow: don't call this on the GUI thread.
void keep_local_secrets(QSettings& current, QSettings& restored);

}  // namespace stored_secrets
