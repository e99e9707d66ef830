#pragma once

#include "store/records/listing_texts.h"

#include <QLabel>
#include <QObject>

class QLineEdit;
class QTextEdit;
class QWidget;

/// One editor of a listing text with its counter. It shows what it is given and tells what the user typed; the text
/// itself belongs to the card's record.
class FieldEditor : public QObject {
    Q_OBJECT

public:
    explicit FieldEditor(Field field, QObject* parent = nullptr);

    const Field field;
    QWidget* const input;
    QLabel* const counter;

    /// Shows a text with its counter and error mark. The cursor stays where it is.
    void show_text(const QString& text);
    void forget_typing();  ///< it was for another text, which undo must not bring back here

signals:
    void edited(const QString& text);

private:
    QLineEdit* line() const;
    QTextEdit* area() const;
};
