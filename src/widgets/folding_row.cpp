#include "widgets/folding_row.h"

#include <QBoxLayout>
#include <QEvent>

#include <algorithm>

FoldingRow::FoldingRow(QLayout* first, QLayout* second, int spacing)
    : row_(new QBoxLayout(QBoxLayout::LeftToRight, this)), first_(first), second_(second) {
    row_->setContentsMargins(0, 0, 0, 0);
    row_->setSpacing(spacing);
    row_->addLayout(first);
    row_->addLayout(second, 1);
}

int FoldingRow::margins_width() const { return width() - row_->contentsRect().width(); }

/// As narrow as the wider group: the layout alone would never let a row become narrow enough to fold.
QSize FoldingRow::minimumSizeHint() const {
    const int widest = std::max(first_->minimumSize().width(), second_->minimumSize().width());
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
    const int needed = first_->sizeHint().width() + row_->spacing() + second_->sizeHint().width();
    row_->setDirection(needed > row_->contentsRect().width() ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}
