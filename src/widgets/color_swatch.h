#pragma once

#include <QIcon>
#include <QString>

/// Creates a square icon of the given color, or of the theme's default background color if `css` isn't a color.
QIcon color_swatch(const QString& css);
