#pragma once

#include <QSettings>
#include <QStringList>

/// The login and the service keys among the settings, with what belongs to a key, such as its model. Only the computer
/// that stored them can read them, and anybody who knows its name: they don't belong into a backup.
namespace stored_secrets {

QStringList keys();

/// Puts this computer's in the place of those that restored settings bring along, as an older backup does. Of what
/// doesn't work here at present, those that can be read are kept. Takes its time, so not for the GUI thread.
void keep_own(QSettings& present, QSettings& restored);

}  // namespace stored_secrets
