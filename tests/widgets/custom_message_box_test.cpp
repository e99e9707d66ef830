/*
 * Checks the look, the line breaks and the result of the message box. Colors are read from a
 * picture that the box is rendered into, so what is tested is the painted result and not the style
 * settings. The last test lets the box run its own event loop and presses a button from inside it.
 */
#include "widgets/custom_message_box.h"
#include "foundation/app_config.h"
#include "support/shown.h"
#include "support/when_open.h"

#include <QAbstractButton>
#include <QLabel>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(CustomMessageBoxTest, HasRoundCornersAndRedYesButton) {
    CustomMessageBox box;
    box.setText(u"Delete the template?"_s);
    box.setStandardButtons(QMessageBox::Yes | QMessageBox::No | QMessageBox::Help);
    show_active(box);
    EXPECT_TRUE(box.windowFlags() & Qt::FramelessWindowHint);

    QImage picture(box.size(), QImage::Format_ARGB32_Premultiplied);
    // A new QImage has undefined content. Filled with transparency, a pixel with alpha 0 is one
    // that the box left unpainted, as in the rounded corner.
    picture.fill(Qt::transparent);
    box.render(&picture);
    EXPECT_EQ(picture.pixelColor(0, 0).alpha(), 0);
    EXPECT_EQ(picture.pixelColor(box.width() / 2, 0), QColor(AppConfig::DARK_THREE));
    // Row 0 is the border, and row 3 is already the background inside it.
    EXPECT_EQ(picture.pixelColor(box.width() / 2, 3), QColor(AppConfig::DARK_TWO));

    const auto color_of = [&](QMessageBox::StandardButton which) {
        const QAbstractButton& button = *box.button(which);
        EXPECT_GE(button.width(), 90);
        EXPECT_GE(button.height(), 35);
        // Three pixels below the button's top edge there is background but no text. The point is
        // converted because the picture shows the whole box.
        return picture.pixelColor(button.mapTo(&box, QPoint(button.width() / 2, 3)));
    };
    EXPECT_EQ(color_of(QMessageBox::Yes), QColor(AppConfig::DANGER_COLOR));
    EXPECT_EQ(color_of(QMessageBox::No), QColor(AppConfig::DARK_THREE));
    EXPECT_NE(color_of(QMessageBox::Help), QColor(AppConfig::DANGER_COLOR));
}

TEST(CustomMessageBoxTest, LeavesNoSingleWordOnLastLine) {
    CustomMessageBox box;
    box.setInformativeText(u"2 listings could not be saved: The disk is full."_s);
    show_active(box);
    const auto* const label = box.findChild<QLabel*>(u"qt_msgbox_informativelabel"_s);
    // The no-break space ties the last two words together, so they move to a new line as a pair.
    EXPECT_TRUE(label->text().endsWith(u"is\u00a0full."_s));
}

TEST(CustomMessageBoxTest, ReturnsPressedButton) {
    for (const QMessageBox::StandardButton answer : {QMessageBox::Yes, QMessageBox::No}) {
        CustomMessageBox box;
        box.setStandardButtons(QMessageBox::Yes | QMessageBox::No);
        // Has to come before exec, which blocks until a button closes the box.
        when_open([&](QDialog&) { QTest::mouseClick(box.button(answer), Qt::LeftButton); });
        EXPECT_EQ(box.exec(), answer);
    }
}
