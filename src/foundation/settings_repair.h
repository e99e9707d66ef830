#pragma once

#include <QByteArray>

/// A settings file's text without the lines that the program never writes. QSettings must not see them: it forgets some
/// at its next write, and ends the program over others.
QByteArray settings_lines(const QByteArray& text);
