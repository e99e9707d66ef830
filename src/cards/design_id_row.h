#pragma once

#include "widgets/text_fields.h"

#include <QPushButton>
#include <QWidget>

/// Field that links a card to an existing design. It shows the card's Design ID and emits a signal for each change.
class DesignIdRow : public QWidget {
    Q_OBJECT

public:
    explicit DesignIdRow(QWidget* parent = nullptr);

    SearchLineEdit* const design_id_input;

    void show_text(const QString& text, bool is_linked);
    void clear_undo_history();  ///< prevents undo from restoring another card's text
    void focus_apply_button();  ///< moves the focus to the apply button, so that typing doesn't change the text
    void show_feedback(const QString& message);  ///< shows a short tooltip at the field

signals:
    void apply_requested();                  ///< emitted when the user clicks the apply button or presses Enter
    void text_changed(const QString& text);  ///< emitted for each change of the text, including changes by show_text()
    void focus_lost();                       ///< emitted when another control, but not another window, takes the focus

private:
    QPushButton* const design_id_apply_btn_;
};
