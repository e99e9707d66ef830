#pragma once

#include "widgets/text_fields.h"

#include <QPushButton>
#include <QWidget>

/// The field that links a card to an existing design. It only tells what the user wants; the card decides.
class DesignIdRow : public QWidget {
    Q_OBJECT

public:
    explicit DesignIdRow(QWidget* parent = nullptr);

    SearchLineEdit* const design_id_input;

    void show_id(const QString& design_id, bool is_linked);
    void show_feedback(const QString& message);  ///< a short notice at the field

signals:
    void apply_requested(const QString& text);  ///< by the button or the Enter key
    void edited(const QString& text);           ///< the field was left with another text, or emptied

private:
    QPushButton* const design_id_apply_btn_;
    QString shown_id_;
};
