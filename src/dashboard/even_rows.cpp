/*
 * Arranges items in rows that fill the available width. rows() does the planning: it decides how
 * many items go in a row and how high the row is. heightForWidth() and setGeometry() both build on
 * that plan, so the height announced to the parent matches the rows that are placed later.
 */
#include "dashboard/even_rows.h"

#include <algorithm>

namespace {

int height_of(const QLayoutItem& item, int width) {
    return item.hasHeightForWidth() ? item.heightForWidth(width) : item.sizeHint().height();
}

}  // namespace

EvenRows::EvenRows(int spacing, int max_per_row)
    : FlowLayout(nullptr, 0, spacing, spacing), spacing_(spacing), max_per_row_(max_per_row) {}

QList<EvenRows::Row> EvenRows::rows(int width) const {
    QList<QLayoutItem*> items;
    // Items that report themselves as empty, such as hidden widgets, get no place and leave no
    // gap.
    for (int i = 0; i < count(); ++i)
        if (!itemAt(i)->isEmpty()) items.append(itemAt(i));
    if (items.isEmpty()) return {};

    // n items need n widths and n - 1 gaps, hence the extra spacing on both sides. With a minimum
    // of 290 and a spacing of 25, a width of 605 gives 630 / 315 = 2 items, but 604 gives only 1.
    // The lower bound keeps one item per row even if it is too wide.
    const int per_row = std::clamp((width + spacing_) / (minimumSize().width() + spacing_), 1, max_per_row_);
    const qsizetype count = (items.size() + per_row - 1) / per_row;
    QList<Row> rows;
    for (qsizetype i = 0, first = 0; i < count; ++i) {
        // Rounding up puts the larger rows first. Seven items with three per row need 3 rows that
        // end at 3, 5 and 7, so they hold 3, 2 and 2 items instead of 3, 3 and 1.
        const qsizetype end = (items.size() * (i + 1) + count - 1) / count;
        Row row{items.mid(first, end - first), 0};
        // Rounded down, so an item is never placed narrower than the width its height was measured
        // for.
        const int item_width = (width + spacing_) / int(row.items.size()) - spacing_;
        for (const QLayoutItem* const item : row.items) row.height = std::max(row.height, height_of(*item, item_width));
        rows.append(row);
        first = end;
    }
    return rows;
}

int EvenRows::heightForWidth(int width) const {
    int height = 0;
    for (const Row& row : rows(width)) height += row.height + spacing_;
    // The loop adds a gap after the last row too, which is taken off here. Without rows, the
    // result would be negative, hence the limit of 0.
    return std::max(0, height - spacing_);
}

void EvenRows::setGeometry(const QRect& rect) {
    QLayout::setGeometry(rect);
    int y = rect.y();
    for (const Row& row : rows(rect.width())) {
        // Computes positions from the full width, so that rounding errors don't add up. For a
        // width of 600, a spacing of 25 and two items, the starts are 0, 312 and 625. The items
        // become 287 and 288 wide, and the second ends exactly at 600.
        const auto start_of = [&](qsizetype i) { return (rect.width() + spacing_) * int(i) / int(row.items.size()); };
        for (qsizetype i = 0; i < row.items.size(); ++i)
            row.items[i]->setGeometry(
                {rect.x() + start_of(i), y, start_of(i + 1) - spacing_ - start_of(i), row.height});
        y += row.height + spacing_;
    }
}
