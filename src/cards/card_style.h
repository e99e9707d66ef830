#pragma once

#include <QString>

/// Returns the style sheet for all cards. Set it on their container instead of each card: a thousand style sheets would
/// take too much time and memory.
QString card_style();
