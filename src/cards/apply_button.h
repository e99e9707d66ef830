#pragma once

#include "store/records/card_value_kind.h"

class QPushButton;

/// Creates the small button for copying a value to all other selected cards. `language` is the index of the language
/// that the tooltip mentions, or -1 to mention none.
QPushButton* make_apply_button(const CardValueKind& value, int language = -1);
/// Sets the tooltip and accessible name that describe the button's action. They mention the language with the index
/// `language`, or none if it is -1.
void set_apply_button_description(QPushButton& button, const CardValueKind& value, int language = -1);
