#include "widgets/full_text_tooltip_delegate.h"

#include "foundation/text.h"

#include <QAbstractItemView>
#include <QHelpEvent>
#include <QToolTip>

#include <algorithm>

bool FullTextTooltipDelegate::helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                                        const QModelIndex& index) {
    const int room = std::min(option.rect.width(), view->viewport()->width());
    if (event->type() != QEvent::ToolTip || !index.isValid() || sizeHint(option, index).width() <= room)
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    QToolTip::showText(event->globalPos(), text::plain_tooltip(index.data().toString()), view, option.rect);
    return true;
}
