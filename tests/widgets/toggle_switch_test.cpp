/*
 * Toggles a switch by mouse and keyboard and follows the handle by its position and by the colors
 * of single pixels.
 */
#include "widgets/toggle_switch.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QSignalSpy>

#include <gtest/gtest.h>

namespace {

struct ToggleSwitchTest : testing::Test {
    ToggleSwitchTest() { show_active(toggle); }
    // Row 13 crosses both track and handle. The handle covers x = 13 while the switch is off and x
    // = 37 while it is on.
    QColor color_at(int x) { return toggle.grab().toImage().pixelColor(x, 13); }

    ToggleSwitch toggle;
};

}  // namespace

TEST_F(ToggleSwitchTest, ClickMovesHandle) {
    const QSignalSpy toggled(&toggle, &QAbstractButton::toggled);
    EXPECT_TRUE(wait_for([this] { return toggle.handle_position() == 3; }));
    EXPECT_EQ(color_at(13), QColor(AppConfig::LIGHT_ONE));
    EXPECT_EQ(color_at(37), QColor(AppConfig::DARK_THREE));

    QTest::mouseClick(&toggle, Qt::LeftButton);
    EXPECT_EQ(color_at(44), QColor(AppConfig::PRIMARY_COLOR));  // the track changes color before the handle has moved
    // The handle glides to its place, so its end position must be waited for.
    EXPECT_TRUE(wait_for([this] { return toggle.handle_position() == 27; }));
    EXPECT_EQ(color_at(13), QColor(AppConfig::PRIMARY_COLOR));
    EXPECT_EQ(color_at(37), QColor(AppConfig::LIGHT_ONE));

    // Space switches it off again, which makes the second signal.
    QTest::keyClick(&toggle, Qt::Key_Space);
    EXPECT_FALSE(toggle.isChecked());
    EXPECT_EQ(toggled.count(), 2);
}
