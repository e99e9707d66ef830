#pragma once

#include <QString>

/// Returns a color such as "1A2B3C", "#FFF" or "rgb(26, 43, 60)" in the format "#1a2b3c"; null if the text isn't a
/// color. If the color is translucent, two digits for its opacity follow.
QString hex_color(const QString& text);

/// Returns whether two texts mean the same color, even if their values were rounded differently.
bool is_same_color(const QString& left, const QString& right);
