#pragma once

#include <QString>

/// Returns the rules that the Templates page adds to the style sheet of the application.
QString templates_style();
