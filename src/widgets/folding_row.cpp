#include "widgets/folding_row.h"

#include "widgets/button.h"

#include <QBoxLayout>
#include <QEvent>

#include <algorithm>

FoldingRow::FoldingRow(QLayout* first, QLayout* second, int spacing, const QList<Buttons>& may_lose_texts)
    : row_(new QBoxLayout(QBoxLayout::LeftToRight, this)),
      first_(first),
      second_(second),
      may_lose_texts_(may_lose_texts) {
    row_->setContentsMargins(0, 0, 0, 0);
    row_->setSpacing(spacing);
    row_->addLayout(first);
    row_->addLayout(second, 1);
}

int FoldingRow::margins_width() const { return width() - row_->contentsRect().width(); }

int FoldingRow::width_without_texts(const QLayout& group) const {
    int width = group.minimumSize().width();
    for (const Buttons& buttons : may_lose_texts_)
        for (const Button* const button : buttons)
            if (button->is_text_shown() && group.indexOf(button) >= 0) width -= button->width_of_text();
    return width;
}

/// As narrow as the wider group: the layout alone would never let a row become narrow enough to fold.
QSize FoldingRow::minimumSizeHint() const {
    const int widest = std::max(width_without_texts(*first_), width_without_texts(*second_));
    return {widest + margins_width(), QFrame::minimumSizeHint().height()};
}

/// A widget that appears may need the second line, too. Unseen rows wait: to measure a widget gives it its style, for a
/// thousand cards a tenth of their memory.
bool FoldingRow::event(QEvent* event) {
    const bool may_change =
        event->type() == QEvent::Show || event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest;
    if (may_change && isVisible()) fold();
    return QFrame::event(event);
}

void FoldingRow::fold() {
    int needed = first_->sizeHint().width() + row_->spacing() + second_->sizeHint().width();
    for (const Buttons& buttons : may_lose_texts_)
        for (const Button* const button : buttons)
            if (!button->is_text_shown()) needed += button->width_of_text();
    const int room = row_->contentsRect().width();
    for (const Buttons& buttons : may_lose_texts_) {
        const bool has_room = needed <= room;
        for (Button* const button : buttons) {
            if (!has_room) needed -= button->width_of_text();
            if (button->is_text_shown() == has_room) continue;
            button->set_text_shown(has_room);
            (first_->indexOf(button) >= 0 ? first_ : second_)->invalidate();  // or it would remember the old width
        }
    }
    row_->setDirection(needed > room ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}
