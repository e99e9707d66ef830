#include "widgets/clickable_label.h"

#include <QDragEnterEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QUrl>

// Each handler emits its signal last, since a receiver may delete the label.

ClickableLabel::ClickableLabel(QWidget* parent) : QLabel(parent) { setCursor(Qt::PointingHandCursor); }

void ClickableLabel::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) {
        QLabel::mousePressEvent(event);
        return;
    }
    event->accept();
    emit clicked();
}

ClickableLanguageLabel::ClickableLanguageLabel(const QString& text, const QString& code, QWidget* parent)
    : QLabel(text, parent), lang_code(code) {
    setCursor(Qt::PointingHandCursor);
}

void ClickableLanguageLabel::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) {
        QLabel::mousePressEvent(event);
        return;
    }
    event->accept();
    emit clicked(lang_code);
}

InteractiveImageLabel::InteractiveImageLabel(QWidget* parent) : ClickableLabel(parent) {
    setAcceptDrops(true);
    setFocusPolicy(Qt::StrongFocus);
    setAlignment(Qt::AlignCenter);
    setWordWrap(true);
}

void InteractiveImageLabel::keyPressEvent(QKeyEvent* event) {
    const bool is_click =
        event->key() == Qt::Key_Space || event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!is_click || event->isAutoRepeat()) {
        ClickableLabel::keyPressEvent(event);
        return;
    }
    event->accept();
    emit clicked();
}

void InteractiveImageLabel::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls()) {
        event->acceptProposedAction();
    } else {
        event->ignore();
    }
}

void InteractiveImageLabel::dropEvent(QDropEvent* event) {
    const QList<QUrl> urls = event->mimeData()->urls();
    if (urls.isEmpty()) {
        event->ignore();
        return;
    }
    event->acceptProposedAction();
    emit file_dropped(urls.first().toLocalFile());
}
