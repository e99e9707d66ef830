#pragma once

#include <QPalette>
#include <QString>

/// Returns the style sheet of the main window. Widgets select a shared style by their object name, such as
/// "PrimaryButton" or "SectionTitle".
QString application_style();

/// Returns the dark palette. It applies where no style sheet sets colors, such as in the context menus of
/// text fields.
QPalette application_palette();
