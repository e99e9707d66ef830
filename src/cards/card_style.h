#pragma once

#include <QString>

/// The look of all cards. Set it once on the widget that holds them: a sheet on each card would cost each of a
/// thousand cards its own parsing and memory.
QString card_style();
