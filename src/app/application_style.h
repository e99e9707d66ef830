#pragma once

#include <QPalette>
#include <QString>

/// The look of the whole window. Widgets take a shared look by their object name, such as "PrimaryButton" or
/// "SectionTitle"; rules further down win over earlier ones of equal weight.
QString application_style();

/// The dark theme for what no style sheet reaches: tool tips, the menus of text fields, message boxes.
QPalette application_palette();
