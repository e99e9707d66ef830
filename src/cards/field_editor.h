#pragma once

#include "store/records/listing_texts.h"

#include <QLabel>
#include <QObject>

class QLineEdit;
class QTextEdit;
class QWidget;

/// Editor for a text of a listing, with a character counter. It doesn't change the card, but emits a signal for each
/// edit.
class FieldEditor : public QObject {
    Q_OBJECT

public:
    explicit FieldEditor(Field field, QObject* parent = nullptr);

    const Field field;
    QWidget* const input;
    QLabel* const counter;

    /// Shows a text with its character count, and highlights errors. While the user is typing, the cursor keeps its
    /// position.
    void show_text(const QString& text);
    void clear_undo_history();  ///< prevents undo from restoring a text of another card or language

signals:
    void edited(const QString& text);

private:
    QLineEdit* line() const;
    QTextEdit* area() const;
};
