#pragma once

#include <QStackedWidget>

class QLabel;
class QLineEdit;

/// A stored value that is never shown in full, except while the user edits it.
class SecretField : public QStackedWidget {
    Q_OBJECT

public:
    enum class Typing { Hidden, Readable };

    SecretField(const QString& accessible_name, const QString& placeholder, Typing typing = Typing::Hidden);

    QLineEdit* input() const { return input_; }
    void fill(const QString& text);       ///< shows the beginning of a long one
    void give_back(const QString& text);  ///< the same, unless the user has typed something else since
    QLabel* display() const { return display_; }

    void show_input(bool editing);  ///< or else the masked value
    QString text() const;           ///< what is typed, without the line ends that a copied cell brings along
    QString trimmed_text();         ///< the same without blanks around it, which go from the input, too
    void ask_again();               ///< the user must correct what is typed

private:
    QLineEdit* input_;
    QLabel* display_;
};

/// The form of a key that its owner recognises and nobody can use.
QString mask_api_key(const QString& key);
