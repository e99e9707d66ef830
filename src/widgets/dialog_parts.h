#pragma once

#include "widgets/dialog_text.h"

#include <QString>

class QDialog;
class QFrame;
class QLabel;
class QVBoxLayout;

/// What the program's frameless dialogs have in common.
namespace dialog_parts {

QFrame* create_frame(QDialog& dialog);  ///< the rounded panel that the user sees as the dialog, in its layout
QLabel* create_icon(const QString& icon_name, const QString& color);
QLabel* create_title(const QString& title);
/// Adds a text that wraps, and scrolls when it is long: the buttons below it must stay on the screen.
void add_text(QVBoxLayout& layout, const DialogText& text, const QString& object_name, Qt::Alignment alignment);

}  // namespace dialog_parts
