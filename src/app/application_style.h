#pragma once

#include <QPalette>
#include <QString>

/// Returns the style sheet of the main window. Widgets select a shared style by their object name, such as
/// "PrimaryButton" or "SectionTitle".
QString application_style();

/// Returns the dark palette for widgets without a style sheet: tooltips, context menus of text fields and message
/// boxes.
QPalette application_palette();
