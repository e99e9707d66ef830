#include "widgets/folding_row.h"

#include "widgets/button.h"

#include <QBoxLayout>
#include <QEvent>

#include <algorithm>
#include <ranges>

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

int FoldingRow::margins_width() const { return width() - contentsRect().width(); }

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

/// Returns the width of one line with all buttons' texts or with none. Spacers count as narrow as they can get.
int FoldingRow::width_needed(bool with_texts) const {
    int width = first_->sizeHint().width() + row_->spacing() + second_->sizeHint().width();
    for (const QLayout* const group : {first_, second_})
        for (int i = 0; i < group->count(); ++i)
            if (QSpacerItem* const spacer = group->itemAt(i)->spacerItem())
                width -= spacer->sizeHint().width() - spacer->minimumSize().width();
    for (const Buttons& buttons : may_lose_texts_)
        for (const Button* const button : buttons)
            if (button->is_text_shown() != with_texts)
                width += with_texts ? button->width_of_text() : -button->width_of_text();
    return width;
}

bool FoldingRow::has_room_for_texts() const {
    first_->invalidate();  // a widget may have changed since the last layout
    second_->invalidate();
    return width_needed(true) <= contentsRect().width();
}

/// Shows the texts that fit, the most needed first. Folds if the row is too narrow even without them.
void FoldingRow::fold() {
    const int room = contentsRect().width();
    int needed = width_needed(false);
    row_->setDirection(needed > room ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    for (const Buttons& buttons : may_lose_texts_ | std::views::reverse) {
        int with_texts = needed;
        for (const Button* const button : buttons) with_texts += button->width_of_text();
        const bool has_room = with_texts <= room;
        if (has_room) needed = with_texts;
        for (Button* const button : buttons) {
            if (button->is_text_shown() == has_room) continue;
            button->set_text_shown(has_room);
            (first_->indexOf(button) >= 0 ? first_ : second_)->invalidate();  // or it would remember the old width
        }
    }
}
