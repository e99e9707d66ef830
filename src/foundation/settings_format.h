#pragma once

#include <QSettings>

#include <optional>

/// The format of the program's settings file: INI, as Qt writes it. But Qt itself puts a file that a full disk has cut
/// short in the place of the old one; in this format the old one stays, and the settings' status tells.
QSettings::Format settings_format();

/// The text of such a file without some of its settings. Nothing when the disk has no room for it.
std::optional<QByteArray> without_settings(const QByteArray& text, const QStringList& keys);
