#include "widgets/folding_row.h"

#include "widgets/button.h"

#include <QBoxLayout>
#include <QEvent>

#include <algorithm>
#include <ranges>

FoldingRow::FoldingRow(QLayout* first, QLayout* second, int spacing, const QList<Buttons>& hideable_texts)
    : row_(new QBoxLayout(QBoxLayout::LeftToRight, this)),
      first_(first),
      second_(second),
      hideable_texts_(hideable_texts) {
    row_->setContentsMargins(0, 0, 0, 0);
    row_->setSpacing(spacing);
    row_->addLayout(first);
    row_->addLayout(second, 1);
}

int FoldingRow::margins_width() const { return width() - contentsRect().width(); }

int FoldingRow::width_without_texts(const QLayout& group) const {
    int width = group.minimumSize().width();
    for (const Buttons& buttons : hideable_texts_)
        for (const Button* const button : buttons)
            if (button->is_text_shown() && group.indexOf(button) >= 0) width -= button->width_of_text();
    return width;
}

/// Allows the row to be as narrow as its wider group without button texts. The layout's own minimum width must not
/// apply: it has room for both groups side by side, so the row would never become narrow enough to fold.
QSize FoldingRow::minimumSizeHint() const {
    const int widest = std::max(width_without_texts(*first_), width_without_texts(*second_));
    return {widest + margins_width(), QFrame::minimumSizeHint().height()};
}

/// Adjusts the row when its size or contents change. Skips invisible rows to save memory: measuring a widget applies
/// its style, which the widget then keeps.
bool FoldingRow::event(QEvent* event) {
    const bool may_change =
        event->type() == QEvent::Show || event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest;
    if (may_change && isVisible()) fold();
    return QFrame::event(event);
}

/// Returns the width that both groups need on a single line, with or without button texts. Assumes that spacers shrink
/// to their minimum width.
int FoldingRow::width_needed(bool with_texts) const {
    int width = first_->sizeHint().width() + row_->spacing() + second_->sizeHint().width();
    for (const QLayout* const group : {first_, second_})
        for (int i = 0; i < group->count(); ++i)
            if (QSpacerItem* const spacer = group->itemAt(i)->spacerItem())
                width -= spacer->sizeHint().width() - spacer->minimumSize().width();
    for (const Buttons& buttons : hideable_texts_)
        for (const Button* const button : buttons)
            if (button->is_text_shown() != with_texts)
                width += with_texts ? button->width_of_text() : -button->width_of_text();
    return width;
}

bool FoldingRow::has_room_for_texts() const {
    first_->invalidate();  // discards cached sizes, since a widget may have changed
    second_->invalidate();
    return width_needed(true) <= contentsRect().width();
}

/// Shows as many button texts as fit on a single line, starting with the last in `hideable_texts_`. Folds the row if it
/// is too narrow even without them.
void FoldingRow::fold() {
    const int available = contentsRect().width();
    int required = width_needed(false);
    row_->setDirection(required > available ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    for (const Buttons& buttons : hideable_texts_ | std::views::reverse) {
        int with_texts = required;
        for (const Button* const button : buttons) with_texts += button->width_of_text();
        const bool has_room = with_texts <= available;
        if (has_room) required = with_texts;
        for (Button* const button : buttons) {
            if (button->is_text_shown() == has_room) continue;
            button->set_text_shown(has_room);
            (first_->indexOf(button) >= 0 ? first_ : second_)->invalidate();  // the button's width has changed
        }
    }
}
