#include "widgets/text_fields.h"

#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QToolTip>

namespace {

/// The field's own menu and another window borrow the focus. A paste must then go where the cursor was.
bool has_moved_on(const QFocusEvent& event) {
    return event.reason() != Qt::PopupFocusReason && event.reason() != Qt::ActiveWindowFocusReason;
}

}  // namespace

void SearchLineEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) {
        clear();
        QToolTip::hideText();  // it speaks of what was there
    } else {
        QLineEdit::keyPressEvent(event);
    }
}

void SearchLineEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (has_moved_on(*event)) emit left();
}

void CleanLineEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (has_moved_on(*event)) setCursorPosition(0);
}

PlainTextEdit::PlainTextEdit(QWidget* parent) : QTextEdit(parent) { setAcceptRichText(false); }

PlainTextEdit::PlainTextEdit(const QString& text, QWidget* parent) : QTextEdit(parent) {
    setAcceptRichText(false);
    setPlainText(text);
}

void PlainTextEdit::insertFromMimeData(const QMimeData* source) {
    if (source->hasText()) insertPlainText(source->text());
}

void PlainTextEdit::focusOutEvent(QFocusEvent* event) {
    QTextEdit::focusOutEvent(event);
    if (!has_moved_on(*event)) return;
    moveCursor(QTextCursor::Start);
    verticalScrollBar()->setValue(0);
}
