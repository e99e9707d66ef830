/*
 * Opens a combo box that a layout has stretched across its page, and checks that the list is as
 * wide as required, takes keys and closes after a choice.
 */
#include "widgets/styled_combo_box.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QAbstractItemView>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(StyledComboBox, ListIsAtLeastAsWideAsBox) {
    QWidget page;
    auto& box = *new StyledComboBox;
    (new QVBoxLayout(&page))->addWidget(&box);
    box.addItems({u"English"_s, u"German"_s, u"French"_s});
    EXPECT_EQ(box.minimumSize(), QSize(150, 38));
    page.resize(440, 60);
    show_active(page);
    // New entries briefly change the width of the box, until the layout corrects it.
    ASSERT_TRUE(wait_for([&] { return box.width() >= 400; }));
    QTest::mouseClick(&box, Qt::LeftButton);
    ASSERT_TRUE(QTest::qWaitForWindowExposed(box.view()->window()));
    EXPECT_GE(box.view()->width(), 400);

    // The first entry, English, is current, so one step down reaches German and Return picks it.
    QTest::keyClick(box.view(), Qt::Key_Down);
    QTest::keyClick(box.view(), Qt::Key_Return);
    EXPECT_EQ(box.currentText(), u"German"_s);
    // The choice must close the list and also leave the box without a stale hover state.
    EXPECT_FALSE(box.view()->isVisible());
    EXPECT_FALSE(box.underMouse()) << "the pointer was over the list";
}
