#pragma once

#include "widgets/dialog_text.h"

#include <QString>

class QDialog;
class QFrame;
class QLabel;
class QVBoxLayout;

/// Building blocks of the program's frameless dialogs.
namespace dialog_parts {

QFrame* create_frame(QDialog& dialog);  ///< adds the rounded panel that is the visible part of the dialog
QLabel* create_icon(const QString& icon_name, const QString& color);
QLabel* create_title(const QString& title);
/// Adds word-wrapped text. Long text, except a list of steps, scrolls so that the buttons stay on the screen.
void add_text(QVBoxLayout& layout, const DialogText& text, const QString& object_name, Qt::Alignment alignment);

}  // namespace dialog_parts
