#pragma once

class QWidget;

/// What a card says to the user, also when the same is done to many cards at once.
namespace card_notices {

void ask_for_template(QWidget* parent);
void tell_edit_mode_cleared(QWidget* parent);  ///< beside the pointer, for a moment

}  // namespace card_notices
