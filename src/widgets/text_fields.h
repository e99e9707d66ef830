#pragma once

#include <QLineEdit>
#include <QTextEdit>

/// A one-line field that takes no files, neither dropped nor pasted: as text, they are paths that name the user.
class LineEdit : public QLineEdit {
    Q_OBJECT

public:
    using QLineEdit::QLineEdit;

protected:
    bool event(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
};

/// A search field that Esc empties.
class SearchLineEdit : public LineEdit {
    Q_OBJECT

public:
    using LineEdit::LineEdit;

signals:
    void left();  ///< the focus has moved on; another window only borrows it

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
};

/// A one-line field that shows the beginning of its text again once it loses the focus.
class CleanLineEdit : public LineEdit {
    Q_OBJECT

public:
    using LineEdit::LineEdit;

protected:
    void focusOutEvent(QFocusEvent* event) override;
};

/// A field of several lines that takes nothing but plain text, no files either, and shows its first line once it loses
/// the focus.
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
