#pragma once

#include <QByteArray>

/// Returns a settings file's text without its invalid lines, which the program itself never writes. QSettings would
/// drop some of them when it saves the settings, and crash on others.
QByteArray remove_invalid_lines(const QByteArray& text);
