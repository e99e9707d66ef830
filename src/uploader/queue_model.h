#pragma once

#include "queue/queue_overview.h"

#include <QAbstractTableModel>

/// Table model of the queue monitor. It keeps long queues fast, since the view only reads the visible rows.
class QueueModel : public QAbstractTableModel {
    Q_OBJECT

public:
    enum Column { Order, Listing, Mode, Markets, Status, Action };

    using QAbstractTableModel::QAbstractTableModel;

    void set_rows(const QList<QueueRow>& rows);
    const QueueRow& row(int index) const { return rows_.at(index); }

    void highlight_row(int row);  ///< -1 removes the highlight

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    QVariant data(const QModelIndex& index, int role) const override;

private:
    void emit_row_changed(int row);

    QList<QueueRow> rows_;
    int highlighted_row_ = -1;
};
