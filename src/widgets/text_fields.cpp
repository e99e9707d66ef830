#include "widgets/text_fields.h"

#include <QClipboard>
#include <QContextMenuEvent>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMenu>
#include <QMimeData>
#include <QScrollBar>
#include <QToolTip>
#include <QUrl>

#include <algorithm>

namespace {

/// Returns whether the focus has moved to another control. Context menus and other windows don't count: they take the
/// focus only temporarily, and the cursor must stay in place for pasting.
bool has_left_field(const QFocusEvent& event) {
    return event.reason() != Qt::PopupFocusReason && event.reason() != Qt::ActiveWindowFocusReason;
}

bool has_files(const QMimeData* data) { return data && std::ranges::any_of(data->urls(), &QUrl::isLocalFile); }

bool clipboard_has_files() { return has_files(QGuiApplication::clipboard()->mimeData()); }

}  // namespace

bool LineEdit::event(QEvent* event) {
    const QEvent::Type type = event->type();
    const bool is_drop = type == QEvent::DragEnter || type == QEvent::DragMove || type == QEvent::Drop;
    if (is_drop && has_files(static_cast<QDropEvent*>(event)->mimeData())) {
        event->ignore();
        return true;
    }
    const bool is_paste = type == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->matches(QKeySequence::Paste);
    return (is_paste && clipboard_has_files()) || QLineEdit::event(event);
}

/// Shows the standard menu. Paste is disabled while the clipboard holds files.
void LineEdit::contextMenuEvent(QContextMenuEvent* event) {
    QMenu* const menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    if (clipboard_has_files())
        for (QAction* const action : menu->actions())
            if (action->text().startsWith(QLineEdit::tr("&Paste"))) action->setEnabled(false);
    menu->popup(event->globalPos());
}

void SearchLineEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) {
        clear();
        QToolTip::hideText();  // the tooltip may refer to the text that was just deleted
    } else {
        QLineEdit::keyPressEvent(event);
    }
}

void SearchLineEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (has_left_field(*event)) emit focus_lost();
}

void CleanLineEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (has_left_field(*event)) setCursorPosition(0);
}

PlainTextEdit::PlainTextEdit(QWidget* parent) : QTextEdit(parent) { setAcceptRichText(false); }

PlainTextEdit::PlainTextEdit(const QString& text, QWidget* parent) : QTextEdit(parent) {
    setAcceptRichText(false);
    setPlainText(text);
}

bool PlainTextEdit::canInsertFromMimeData(const QMimeData* source) const {
    return QTextEdit::canInsertFromMimeData(source) && !has_files(source);
}

void PlainTextEdit::insertFromMimeData(const QMimeData* source) {
    if (canInsertFromMimeData(source)) insertPlainText(source->text());
}

void PlainTextEdit::focusOutEvent(QFocusEvent* event) {
    QTextEdit::focusOutEvent(event);
    if (!has_left_field(*event)) return;
    moveCursor(QTextCursor::Start);
    verticalScrollBar()->setValue(0);
}
