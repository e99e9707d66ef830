#include "widgets/row_layout.h"

#include <algorithm>

RowLayout::RowLayout(int spacing, Heading heading)
    : FlowLayout(nullptr, 0, spacing, spacing), spacing_(spacing), heading_(heading) {}

bool RowLayout::fits(int width) const {
    int needed = -spacing_;
    for (int i = 0; i < count(); ++i) needed += spacing_ + itemAt(i)->sizeHint().width();
    return needed <= width;
}

QList<RowLayout::Line> RowLayout::lines(int width) const {
    const bool heading_stands_alone = heading_ == Heading::first && !fits(width);
    QList<Line> lines;
    for (int i = 0; i < count(); ++i) {
        const QSize size = itemAt(i)->sizeHint();
        const bool ends_line = i == 1 && heading_stands_alone;
        if (lines.isEmpty() || ends_line || lines.last().size.width() + spacing_ + size.width() > width) {
            lines.append({i, i + 1, size});
            continue;
        }
        Line& line = lines.last();
        line.end = i + 1;
        line.size = {line.size.width() + spacing_ + size.width(), std::max(line.size.height(), size.height())};
    }
    return lines;
}

int RowLayout::heightForWidth(int width) const {
    int height = -spacing_;
    for (const Line& line : lines(width)) height += line.size.height() + spacing_;
    return height;
}

void RowLayout::setGeometry(const QRect& rect) {
    QLayout::setGeometry(rect);
    const QList<Line> all = lines(rect.width());
    int y = rect.y();
    for (const Line& line : all) {
        int x = rect.x();
        for (int i = line.first; i < line.end; ++i) {
            const QSize size = itemAt(i)->sizeHint();
            itemAt(i)->setGeometry(QRect(QPoint(x, y + (line.size.height() - size.height()) / 2), size));
            x += size.width() + spacing_;
            if (i == 0 && heading_ == Heading::first && all.size() == 1) x += rect.width() - line.size.width();
        }
        y += line.size.height() + spacing_;
    }
}
