#pragma once

#include <QString>

/// Returns the style sheet for cards. Set it on their container instead of each card, so that Qt only has to parse and
/// store it once.
QString card_style();
