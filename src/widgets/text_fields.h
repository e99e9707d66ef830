#pragma once

#include <QLineEdit>
#include <QTextEdit>

/// A search field that Esc empties.
class SearchLineEdit : public QLineEdit {
    Q_OBJECT

public:
    using QLineEdit::QLineEdit;

signals:
    void left();  ///< the focus has moved on; another window only borrows it

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
};

/// A one-line field that shows the beginning of its text again once it loses the focus.
class CleanLineEdit : public QLineEdit {
    Q_OBJECT

public:
    using QLineEdit::QLineEdit;

protected:
    void focusOutEvent(QFocusEvent* event) override;
};

/// A field of several lines that takes nothing but plain text, and shows its first line once it loses the focus.
class PlainTextEdit : public QTextEdit {
    Q_OBJECT

public:
    explicit PlainTextEdit(QWidget* parent = nullptr);
    explicit PlainTextEdit(const QString& text, QWidget* parent = nullptr);

protected:
    void insertFromMimeData(const QMimeData* source) override;
    void focusOutEvent(QFocusEvent* event) override;
};
