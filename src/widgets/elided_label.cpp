#include "widgets/elided_label.h"

#include "widgets/plain_tooltip.h"

#include <QPainter>
#include <QStyle>

ElidedLabel::ElidedLabel(QWidget* parent) : QLabel(parent) {
    setTextFormat(Qt::PlainText);
    setMinimumWidth(1);
}

void ElidedLabel::show_text(const QString& text, const QString& note) {
    is_summary_ = false;
    note_ = note;
    setText(text);
    update_tooltip();
}

void ElidedLabel::show_summary(const QString& summary, const QString& text) {
    show_text(summary, text);
    is_summary_ = true;
    update_tooltip();
}

QString ElidedLabel::fitting_text() const {
    return fontMetrics().elidedText(text(), Qt::ElideRight, contentsRect().width());
}

void ElidedLabel::update_tooltip() {
    const QString whole = is_summary_ || fitting_text() == text() ? QString() : text().trimmed();
    set_plain_tooltip(*this, (whole + u'\n' + note_).trimmed());
}

void ElidedLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    style()->drawItemText(&painter, contentsRect(), int(alignment()) | Qt::TextSingleLine, palette(), isEnabled(),
                          fitting_text(), foregroundRole());
}

void ElidedLabel::resizeEvent(QResizeEvent* event) {
    QLabel::resizeEvent(event);
    update_tooltip();
}
