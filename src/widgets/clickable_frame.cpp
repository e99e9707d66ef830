#include "widgets/clickable_frame.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QMouseEvent>
#include <QPointer>
#include <QPushButton>

// A click may delete the frame, so the handlers call the base class only if the frame still exists.

ClickableFrame::ClickableFrame(QWidget* parent) : QFrame(parent) { setCursor(Qt::PointingHandCursor); }

void ClickableFrame::mousePressEvent(QMouseEvent* event) {
    const QPointer<ClickableFrame> self(this);
    if (auto* button = findChild<QPushButton*>()) button->click();
    if (self) QFrame::mousePressEvent(event);
}

void ClickableFrame::mouseDoubleClickEvent(QMouseEvent* event) { event->accept(); }

void ClickableHeaderFrame::mousePressEvent(QMouseEvent* event) {
    const QPointer<ClickableHeaderFrame> self(this);
    const QWidget* child = childAt(event->position().toPoint());
    if (!qobject_cast<const QPushButton*>(child) && !qobject_cast<const QCheckBox*>(child)) emit clicked();
    if (self) QFrame::mousePressEvent(event);
}

void ClickableHeaderFrame::mouseDoubleClickEvent(QMouseEvent* event) { event->accept(); }

QWidget* make_button_row(const QList<QPushButton*>& buttons, int spacing) {
    auto* const row = new QWidget;
    row->setCursor(Qt::ArrowCursor);
    row->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    auto* const layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(spacing);
    for (QPushButton* const button : buttons) layout->addWidget(button);
    return row;
}
