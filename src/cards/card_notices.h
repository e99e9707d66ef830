#pragma once

#include <QString>

class QWidget;

/// Messages and questions about the user's actions on one or more cards.
namespace card_notices {

void show_template_required(QWidget* parent);
void show_edit_mode_cleared(QWidget* parent);              ///< shown briefly at the mouse pointer
void show_nothing_to_copy(QWidget* parent, int language);  ///< shown briefly at the mouse pointer

/// Asks whether to reset the edit mode of `count` listings. Uploading them would then create new designs instead of
/// updating the existing ones. Returns false if the user declined or the parent was deleted.
bool confirm_new_design(QWidget* parent, qsizetype count);

// Messages that offer to undo a change. "%1" stands for the changed listings.
inline const QString EDIT_MODE_RESET = QStringLiteral("Edit mode reset in %1.");
/// Returns the message that texts were replaced. `destination` is the index of their language, or
/// Card::ALL_OTHER_LANGUAGES if the texts of one language have replaced those of all others.
QString texts_replaced(int destination);

}  // namespace card_notices
