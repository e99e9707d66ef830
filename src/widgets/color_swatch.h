#pragma once

#include <QIcon>
#include <QString>

/// A square filled with one colour, for the entries of a list of colours. What is no colour shows the theme's
/// background.
QIcon color_swatch(const QString& css);
