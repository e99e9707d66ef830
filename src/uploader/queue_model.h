#pragma once

#include "queue/queue_overview.h"

#include <QAbstractTableModel>

/// The rows of the queue monitor. Only what is in view costs anything, however long the queue is.
class QueueModel : public QAbstractTableModel {
    Q_OBJECT

public:
    enum Column { Order, Listing, Mode, Markets, Status, Action };

    using QAbstractTableModel::QAbstractTableModel;

    void set_rows(const QList<QueueRow>& rows);
    const QueueRow& row(int index) const { return rows_.at(index); }

    void highlight_row(int row);  ///< -1: none

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    QVariant data(const QModelIndex& index, int role) const override;

private:
    void announce_row(int row);

    QList<QueueRow> rows_;
    int highlighted_row_ = -1;
};
