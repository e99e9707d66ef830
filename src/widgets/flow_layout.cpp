#include "widgets/flow_layout.h"

#include <algorithm>

FlowLayout::FlowLayout(QWidget* parent, int margin, int h_spacing, int v_spacing)
    : QLayout(parent), h_spacing_(h_spacing), v_spacing_(v_spacing) {
    if (parent) setContentsMargins(margin, margin, margin, margin);
}

FlowLayout::~FlowLayout() {
    while (QLayoutItem* item = takeAt(0)) delete item;
}

void FlowLayout::addItem(QLayoutItem* item) {
    item_list_.append(item);
    invalidate();
}

QLayoutItem* FlowLayout::itemAt(int index) const { return item_list_.value(index); }

QLayoutItem* FlowLayout::takeAt(int index) {
    if (index < 0 || index >= count()) return nullptr;
    QLayoutItem* item = item_list_.takeAt(index);
    invalidate();
    return item;
}

int FlowLayout::heightForWidth(int width) const { return do_layout(QRect(0, 0, width, 0), true); }

void FlowLayout::setGeometry(const QRect& rect) {
    QLayout::setGeometry(rect);
    do_layout(rect, false);
}

QSize FlowLayout::minimumSize() const {
    QSize size;
    for (const QLayoutItem* item : item_list_) size = size.expandedTo(item->minimumSize());
    const int margins = 2 * contentsMargins().top();
    return size + QSize(margins, margins);
}

int FlowLayout::do_layout(const QRect& rect, bool test_only) const {
    const int space_x = h_spacing_ == -1 ? spacing() : h_spacing_;
    const int space_y = v_spacing_ == -1 ? spacing() : v_spacing_;
    int x = rect.x();
    int y = rect.y();
    int line_height = 0;
    for (QLayoutItem* item : item_list_) {
        const QSize size = item->sizeHint();
        if (x + size.width() > rect.right() && line_height > 0) {
            x = rect.x();
            y += line_height + space_y;
            line_height = 0;
        }
        if (!test_only) item->setGeometry(QRect(QPoint(x, y), size));
        x += size.width() + space_x;
        line_height = std::max(line_height, size.height());
    }
    return y + line_height - rect.y();
}
