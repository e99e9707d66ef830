#pragma once

#include <QStackedWidget>

class QLabel;
class QLineEdit;

/// Field for a login or API key. Shows either a masked value or an input field, which can hide the typed text.
class SecretField : public QStackedWidget {
    Q_OBJECT

public:
    enum class Typing { Hidden, Readable };

    SecretField(const QString& accessible_name, const QString& placeholder, Typing typing = Typing::Hidden);

    QLineEdit* input() const { return input_; }
    void fill(const QString& text);           ///< sets the input text and moves the cursor to its start
    void restore_input(const QString& text);  ///< sets the input text unless the user has edited it since trim_text()
    QLabel* display() const { return display_; }

    void show_input(bool editing);  ///< shows the input field if `editing`, otherwise the masked value
    QString text() const;           ///< input without line breaks; a copied spreadsheet cell ends with one
    QString trim_text();            ///< trims the text in the field, then returns it
    void select_rejected_input();   ///< selects the input unless the user has edited it since trim_text()

private:
    QLineEdit* input_;
    QLabel* display_;
};

/// Returns the first and last characters of a key, by which its owner can recognize it. Hides a short key completely.
QString mask_api_key(const QString& key);
