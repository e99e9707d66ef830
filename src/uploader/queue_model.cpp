#include "uploader/queue_model.h"

#include "foundation/app_config.h"

#include <QColor>
#include <QFont>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

const QStringList HEADERS{u"Order"_s, u"Listing"_s, u"Mode"_s, u"Markets"_s, u"Status"_s, u"Action"_s};
constexpr QColor HIGHLIGHT(99, 102, 241, 26);

QString text_of(const QueueRow& row, int column) {
    switch (column) {
        case QueueModel::Order:
            return row.order;
        case QueueModel::Listing:
            return row.listing;
        case QueueModel::Mode:
            return row.mode;
        case QueueModel::Markets:
            return row.markets;
        case QueueModel::Status:
            return row.status;
        default:
            return row.is_running ? u"—"_s : QString();  // the cell of a waiting card holds its Remove button
    }
}

}  // namespace

void QueueModel::set_rows(const QList<QueueRow>& rows) {
    if (rows == rows_) return;  // resetting the model would delete the button that the user may be pressing
    beginResetModel();
    rows_ = rows;
    highlighted_row_ = -1;
    endResetModel();
}

void QueueModel::highlight_row(int row) {
    const int previous = std::exchange(highlighted_row_, row);
    if (previous == row) return;
    emit_row_changed(previous);
    emit_row_changed(row);
}

void QueueModel::emit_row_changed(int row) {
    if (row >= 0) emit dataChanged(index(row, Order), index(row, Action), {Qt::BackgroundRole});
}

int QueueModel::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : static_cast<int>(rows_.size());
}

int QueueModel::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : static_cast<int>(HEADERS.size());
}

QVariant QueueModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole) return {};
    return HEADERS.value(section);
}

QVariant QueueModel::data(const QModelIndex& index, int role) const {
    const QueueRow& row = rows_.at(index.row());
    const bool is_progress = row.is_running && index.column() == Status;
    switch (role) {
        case Qt::DisplayRole:
            return text_of(row, index.column());
        case Qt::BackgroundRole:
            return index.row() == highlighted_row_ ? QVariant(HIGHLIGHT) : QVariant();
        case Qt::ForegroundRole:
            return is_progress ? QVariant(QColor(AppConfig::PRIMARY_LIGHT)) : QVariant();
        case Qt::TextAlignmentRole:
            return int(row.is_running && index.column() >= Status ? Qt::AlignCenter : Qt::AlignVCenter | Qt::AlignLeft);
        case Qt::FontRole: {
            if (!is_progress && !(row.is_running && index.column() == Order)) return {};
            QFont font;
            font.setBold(true);
            return font;
        }
        default:
            return {};
    }
}
