#pragma once

#include <QSettings>

#include <optional>

/// Returns the format of the program's settings file: Qt's INI format, but safe on a full disk. Qt's own format would
/// replace the file with a truncated one. This format keeps the old file and sets QSettings::status() to an error.
QSettings::Format settings_format();

/// Returns `text`, the content of a settings file, without the given keys and without invalid lines. Returns
/// std::nullopt if the temporary file that this requires can't be written, for example because the disk is full.
std::optional<QByteArray> without_settings(const QByteArray& text, const QStringList& keys);
