#pragma once

#include <QString>

/// What the Templates page adds to the application's style sheet.
QString templates_style();
