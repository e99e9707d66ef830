#pragma once

#include "widgets/text_fields.h"

#include <QPushButton>
#include <QWidget>

/// The field that links a card to an existing design. It shows what the card says, and tells it of every change.
class DesignIdRow : public QWidget {
    Q_OBJECT

public:
    explicit DesignIdRow(QWidget* parent = nullptr);

    SearchLineEdit* const design_id_input;

    void show_text(const QString& text, bool is_linked);
    void forget_typing();                        ///< it was for another card, and undo must not bring it back here
    void end_typing();                           ///< the next keys reach no text
    void show_feedback(const QString& message);  ///< a short notice at the field

signals:
    void apply_requested();            ///< by the button or the Enter key
    void edited(const QString& text);  ///< also by Escape, the clear button, an undo, or when it shows another text
    void left();                       ///< not for another window, such as the browser of a run

private:
    QPushButton* const design_id_apply_btn_;
};
