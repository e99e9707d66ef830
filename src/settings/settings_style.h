#pragma once

#include <QString>

/// Returns the style sheet of the Settings page, which extends that of the application.
QString settings_style();
