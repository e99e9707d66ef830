#include "widgets/styled_combo_box.h"

#include "support/shown.h"

#include <QAbstractItemView>

#include <gtest/gtest.h>

TEST(StyledComboBox, OpensAListAsWideAsItself) {
    StyledComboBox box;
    box.addItems({QStringLiteral("English"), QStringLiteral("German"), QStringLiteral("French")});
    EXPECT_EQ(box.minimumSize(), QSize(150, 38));
    box.resize(400, 38);
    show_active(box);
    QTest::mouseClick(&box, Qt::LeftButton);
    ASSERT_TRUE(QTest::qWaitForWindowExposed(box.view()->window()));
    EXPECT_GE(box.view()->width(), 400);

    QTest::keyClick(box.view(), Qt::Key_Down);
    QTest::keyClick(box.view(), Qt::Key_Return);
    EXPECT_EQ(box.currentText(), QStringLiteral("German"));
    EXPECT_FALSE(box.view()->isVisible());
}
