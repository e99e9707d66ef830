#pragma once

#include "store/card_value.h"

class QPushButton;

/// The small button beside a value that gives it to all other selected cards. `language` is named where the value
/// stands on a tab of its own.
QPushButton* make_apply_button(const CardValue& value, int language = -1);
