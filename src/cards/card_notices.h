#pragma once

#include <QString>

class QWidget;

/// What a card says to the user, also when the same is done to many cards at once.
namespace card_notices {

void ask_for_template(QWidget* parent);
// Beside the pointer, for a moment.
void tell_edit_mode_cleared(QWidget* parent);
void tell_nothing_to_copy(QWidget* parent, int language);

/// Before the edit mode of that many listings is reset: a run may begin before anybody thinks of undo. false: they
/// don't want it, or the parent has died.
bool confirm_new_design(QWidget* parent, qsizetype count);

// What was done, "%1" stands for the listings.
inline const QString EDIT_MODE_RESET = QStringLiteral("Edit mode reset in %1.");
QString texts_replaced(int destination);  ///< a language, or Card::ALL_OTHER_LANGUAGES

}  // namespace card_notices
