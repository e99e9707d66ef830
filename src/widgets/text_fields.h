#pragma once

#include <QLineEdit>
#include <QTextEdit>

/// One-line field that rejects dropped and pasted files. Qt would insert their paths, which often contain the user's
/// name.
class LineEdit : public QLineEdit {
    Q_OBJECT

public:
    using QLineEdit::QLineEdit;

protected:
    bool event(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
};

/// One-line field that Esc clears, such as a search field.
class SearchLineEdit : public LineEdit {
    Q_OBJECT

public:
    using LineEdit::LineEdit;

signals:
    void focus_lost();  ///< emitted when another control, but not a menu or another window, takes the focus

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
};

/// One-line field that scrolls back to the start of its text when another control takes the focus.
class CleanLineEdit : public LineEdit {
    Q_OBJECT

public:
    using LineEdit::LineEdit;

protected:
    void focusOutEvent(QFocusEvent* event) override;
};

/// Multi-line field that accepts only plain text and no files. It scrolls back to its first line when another
/// control takes the focus.
class PlainTextEdit : public QTextEdit {
    Q_OBJECT

public:
    explicit PlainTextEdit(QWidget* parent = nullptr);
    explicit PlainTextEdit(const QString& text, QWidget* parent = nullptr);

protected:
    bool canInsertFromMimeData(const QMimeData* source) const override;
    void insertFromMimeData(const QMimeData* source) override;
    void focusOutEvent(QFocusEvent* event) override;
};
