#pragma once

#include <QStyledItemDelegate>

/// Delegate for lists and tables that shows the full text of shortened entries as a tooltip.
class FullTextTooltipDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    bool helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                   const QModelIndex& index) override;
};
