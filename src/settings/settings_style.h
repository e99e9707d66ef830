#pragma once

#include <QString>

/// What the Settings page adds to the application's style sheet.
QString settings_style();
