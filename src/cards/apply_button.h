#pragma once

#include "store/records/card_value.h"

class QPushButton;

/// The small button beside a value that gives it to all other selected cards. `language` is that of a text.
QPushButton* make_apply_button(const CardValue& value, int language = -1);
void name_apply_button(QPushButton& button, const CardValue& value, int language = -1);
