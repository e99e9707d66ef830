#pragma once

#include <QStyledItemDelegate>

/// Draws the entries of a list or table as usual. One that doesn't fit ends in "…" and is whole in its tooltip.
class WholeTextDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    bool helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                   const QModelIndex& index) override;
};
