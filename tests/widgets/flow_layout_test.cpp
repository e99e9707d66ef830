/*
 * Checks where FlowLayout places items of fixed size, when it starts a new row and how it reports
 * sizes and hands out items. The tests set the geometry of the layout directly, so no window has
 * to be shown.
 */
#include "widgets/flow_layout.h"

#include <QWidget>

#include <gtest/gtest.h>

namespace {

struct FlowLayoutTest : testing::Test {
    void add(int width, int height) {
        auto* item = new QWidget;
        item->setFixedSize(width, height);
        layout->addWidget(item);
    }
    QList<QPoint> positions(const QRect& rect) const {
        layout->setGeometry(rect);
        QList<QPoint> result;
        for (int i = 0; i < layout->count(); ++i) result.append(layout->itemAt(i)->geometry().topLeft());
        return result;
    }

    QWidget container;
    FlowLayout* layout = new FlowLayout(&container, 0, 10, 10);
};

}  // namespace

TEST_F(FlowLayoutTest, WrapsItemThatWouldReachLastColumn) {
    for (int i = 0; i < 3; ++i) add(50, 30);
    // The items need 3 * 50 + 2 * 10 = 170 pixels, but the last one has to end before the last
    // column, so it fits only from 171. Otherwise it wraps, and the height becomes 30 + 10 + 30 =
    // 70.
    EXPECT_EQ(layout->heightForWidth(171), 30);
    EXPECT_EQ(layout->heightForWidth(170), 70);
    EXPECT_EQ(positions({0, 0, 171, 30}), (QList<QPoint>{{0, 0}, {60, 0}, {120, 0}}));
    EXPECT_EQ(positions({5, 7, 170, 70}), (QList<QPoint>{{5, 7}, {65, 7}, {5, 47}}));
}

TEST_F(FlowLayoutTest, RowIsAsTallAsTallestItem) {
    add(200, 20);  // too wide for the layout, so it has a row of its own
    add(40, 35);
    add(40, 25);
    add(90, 10);
    // The second row starts at 20 + 10 = 30. Its tallest item has 35 pixels, so the third row
    // starts at 30 + 35 + 10 = 75.
    EXPECT_EQ(positions({0, 0, 100, 0}), (QList<QPoint>{{0, 0}, {0, 30}, {50, 30}, {0, 75}}));
}

TEST_F(FlowLayoutTest, OnlyMinimumSizeIncludesMargins) {
    EXPECT_EQ(layout->heightForWidth(100), 0);
    layout->setContentsMargins(0, 10, 0, 0);
    // Twice the top margin is added to both dimensions: an invalid QSize of -1 by -1 becomes 19 by
    // 19, and the item of 50 by 30 below becomes 70 by 50.
    EXPECT_EQ(layout->minimumSize(), QSize(19, 19));
    add(50, 30);
    EXPECT_EQ(layout->minimumSize(), QSize(70, 50));
    EXPECT_EQ(positions({0, 0, 100, 30}), (QList<QPoint>{{0, 0}}));
}

TEST_F(FlowLayoutTest, TakesOnlyExistingItems) {
    add(10, 10);
    add(20, 20);
    EXPECT_EQ(layout->takeAt(2), nullptr);
    EXPECT_EQ(layout->takeAt(-1), nullptr);
    // The caller owns an item once it has been taken out of the layout, and has to delete it.
    const std::unique_ptr<QLayoutItem> first(layout->takeAt(0));
    EXPECT_EQ(first->sizeHint(), QSize(10, 10));
    ASSERT_EQ(layout->count(), 1);
    EXPECT_EQ(layout->itemAt(0)->sizeHint(), QSize(20, 20));
    EXPECT_EQ(layout->itemAt(1), nullptr);
}
