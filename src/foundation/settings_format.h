#pragma once

#include <QSettings>

/// The format of the program's settings file: INI, as Qt writes it. But Qt itself puts a file that a full disk has cut
/// short in the place of the old one; in this format the old one stays, and the settings' status tells.
QSettings::Format settings_format();
