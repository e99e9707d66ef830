/*
 * Operates the color dialog through its fields, sliders and color square and checks that all views
 * agree on one color. Input in one view changes the shared color, and the other views then show it
 * in their own units without altering what was typed or moving the selector. The fixture opens a
 * new dialog for each test, starting from the same opaque blue. The last test goes through
 * choose_color instead, which shows its own dialog and returns the result.
 */
#include "support/find.h"
#include "support/shown.h"
#include "support/when_open.h"
#include "widgets/color/alpha_slider.h"
#include "widgets/color/color_tabs.h"
#include "widgets/color/color_wheel.h"
#include "widgets/color/custom_color_dialog.h"
#include "widgets/color/hue_slider.h"

#include <QClipboard>
#include <QFrame>
#include <QLineEdit>
#include <QSpinBox>
#include <QTabWidget>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// Returns the visible color in the middle of the preview.
QColor shown_color(const QWidget& dialog) {
    auto& preview = find<QFrame>(dialog, "ColorPreview");
    return preview.grab().toImage().pixelColor(preview.rect().center());
}

// The dialog must stay the first member, since the references after it are initialized by
// searching it for its children.
struct ColorDialogTest : testing::Test {
    CustomColorDialog dialog{QColor(100, 150, 200)};
    QTabWidget& tabs = find<QTabWidget>(dialog, "ColorTabs");
    RGBTab& rgb = *dialog.findChild<RGBTab*>();
    HSVTab& hsv = *dialog.findChild<HSVTab*>();
    CMYKTab& cmyk = *dialog.findChild<CMYKTab*>();
    ColorWheel& square = *dialog.findChild<ColorWheel*>();
    HueSlider& hue_bar = *dialog.findChild<HueSlider*>();
    AlphaSlider& alpha_bar = *dialog.findChild<AlphaSlider*>();

    void SetUp() override { show_active(dialog); }

    template <typename Input>
    void type(Input& input, const QString& keys) {
        // A field on a hidden tab cannot take the focus, so its tab is brought to the front first.
        // This relies on the field being a direct child of the tab page.
        tabs.setCurrentWidget(input.parentWidget());
        input.setFocus();
        // With everything selected, the first key replaces the old content.
        input.selectAll();
        QTest::keyClicks(&input, keys);
    }

    static void click(QWidget& widget, QPoint position) { QTest::mouseClick(&widget, Qt::LeftButton, {}, position); }

    static void drag(QWidget& widget, QPoint from, QPoint to) {
        // The move is split in two, with a stop halfway, so the widget sees movement inside the
        // drag and not only at its end.
        QTest::mousePress(&widget, Qt::LeftButton, {}, from);
        QTest::mouseMove(&widget, (from + to) / 2);
        QTest::mouseMove(&widget, to);
        QTest::mouseRelease(&widget, Qt::LeftButton, {}, to);
    }

    /// Returns the color in the square's top right corner, which is the pure hue.
    QColor corner() { return square.grab().toImage().pixelColor(square.width() - 1, 0); }
};

}  // namespace

TEST_F(ColorDialogTest, KeepsTypedNumbers) {
    struct Case {
        QSpinBox* input;
        int maximum;
    };
    const Case cases[] = {
        {rgb.r_input, 255},         {rgb.g_input, 255},  {rgb.b_input, 255},  {rgb.a_input, 255},
        {rgb.a_percent_input, 100}, {hsv.h_input, 359},  {hsv.s_input, 100},  {hsv.v_input, 100},
        {cmyk.c_input, 100},        {cmyk.m_input, 100}, {cmyk.y_input, 100}, {cmyk.k_input, 100},
    };
    // Goes through each number that a field allows, because a number that is converted to a color
    // and back can come out one lower. The text is compared while the field still has the focus,
    // and the value again after Tab has left it.
    for (const auto& [input, maximum] : cases) {
        for (int number = 0; number <= maximum; ++number) {
            type(*input, QString::number(number));
            ASSERT_EQ(input->text(), QString::number(number)) << input->accessibleName().toStdString();
        }
        QTest::keyClick(input, Qt::Key_Tab);
        EXPECT_EQ(input->value(), maximum);
    }
}

TEST_F(ColorDialogTest, ShowsClickedColorInAllViews) {
    // The lower end of the hue bar is hue 0, which is red.
    click(hue_bar, {12, hue_bar.height() - 1});
    drag(square, {50, 50}, {square.width() + 30, -30});  // the selector stops in the corner
    EXPECT_EQ(dialog.get_color(), QColor::fromHsvF(0, 1, 1));
    EXPECT_EQ(shown_color(dialog), QColor(255, 0, 0));
    EXPECT_EQ(rgb.hex_input->text(), u"FF0000"_s);
    EXPECT_EQ(rgb.r_input->value(), 255);
    EXPECT_EQ(hsv.numbers(), (HsvNumbers{0, 100, 100}));
    EXPECT_EQ(cmyk.numbers(), (CmykNumbers{0, 100, 100, 0}));

    // The bottom left corner is black whatever the hue. In CMYK this is black ink alone, with the
    // other three at 0.
    click(square, {0, square.height() - 1});
    EXPECT_EQ(rgb.hex_input->text(), u"000000"_s);
    EXPECT_EQ(cmyk.numbers(), (CmykNumbers{0, 0, 0, 100}));
}

TEST_F(ColorDialogTest, GrayKeepsHueInAllViews) {
    const QColor blue = corner();
    // Gray has no hue of its own, so the views must keep the 210 degrees of the initial color: 60
    // * (4 + (100 - 150) / 100) = 210.
    type(*rgb.hex_input, u"808080"_s);
    EXPECT_EQ(corner(), blue);
    EXPECT_EQ(hsv.h_input->value(), 210);

    // The middle of the bar is about 180 degrees, give or take a pixel. The gray itself must not
    // change, as its saturation is 0.
    click(hue_bar, {12, (hue_bar.height() - 1) / 2});
    EXPECT_EQ(rgb.hex_input->text(), u"808080"_s);
    EXPECT_NEAR(hsv.h_input->value(), 180, 2);
    const QColor cyan = corner();
    EXPECT_GT(cyan.green(), 250);

    type(*hsv.h_input, u"120"_s);
    EXPECT_LT(corner().blue(), 5) << "green";
    // Raising the saturation makes the remembered hue visible. The value is still the 50 percent
    // of the gray, so green reaches only about half of 255.
    type(*hsv.s_input, u"100"_s);
    EXPECT_GT(dialog.get_color().green(), 125);
    EXPECT_LT(dialog.get_color().blue(), 5);
}

TEST_F(ColorDialogTest, OpacityDoesNotChangeColor) {
    click(square, {101, 37});
    const QImage before = square.grab().toImage();
    // rgb() leaves out the opacity, so this can be compared after the opacity has changed.
    const QRgb color = dialog.get_color().rgb();

    // Ends 20 pixels beyond the left edge, where the slider must stop at 0.
    drag(alpha_bar, {200, 12}, {-20, 12});
    EXPECT_EQ(dialog.get_color().alpha(), 0);
    type(*rgb.a_percent_input, u"50"_s);
    // Half of 255 is 127.5, which is cut to 127, or 7F in hexadecimal.
    EXPECT_EQ(rgb.a_input->value(), 127);
    EXPECT_TRUE(rgb.hex_input->text().endsWith(u"7F"_s));
    EXPECT_EQ(dialog.get_color().rgb(), color);
    // Comparing the whole picture also shows that the selector has not moved.
    EXPECT_EQ(square.grab().toImage(), before);

    click(square, {100, 37});
    EXPECT_EQ(rgb.a_input->value(), 255) << "a picked color is opaque";
}

TEST_F(ColorDialogTest, AcceptsTypedAndPastedHexDigits) {
    type(*rgb.a_input, u"128"_s);
    // Six digits leave the opacity alone, so the field adds 80, which is 128. The next two digits
    // typed replace that ending.
    type(*rgb.hex_input, u"ff8000"_s);
    EXPECT_EQ(rgb.hex_input->text(), u"FF800080"_s);
    QTest::keyClicks(rgb.hex_input, u"40"_s);
    EXPECT_EQ(rgb.hex_input->text(), u"FF800040"_s);
    QTest::keyClicks(rgb.hex_input, u"12"_s);
    EXPECT_EQ(rgb.hex_input->text(), u"FF800040"_s) << "the field is full";

    // Deletes the 8 after FF and types A in its place. With seven digits in between, the text is
    // no valid color and must be left as it is until the eighth arrives.
    rgb.hex_input->setCursorPosition(2);
    QTest::keyClick(rgb.hex_input, Qt::Key_Delete);
    QTest::keyClicks(rgb.hex_input, u"a"_s);
    EXPECT_EQ(rgb.hex_input->text(), u"FFA00040"_s);
    EXPECT_EQ(rgb.hex_input->cursorPosition(), 3);

    type(*rgb.hex_input, u"#ff900020"_s);
    EXPECT_EQ(rgb.hex_input->text(), u"FF900020"_s);

    const struct {
        QString copied;
        // The order matters. The first color is opaque, so its FF is not shown, and the second has
        // no opacity digits and stays opaque. The last text is invalid and leaves the second color
        // in the preview.
        QString shown;
    } cases[] = {{u"#3b82f6ff"_s, u"3B82F6"_s}, {u"#102030"_s, u"102030"_s}, {u"no color"_s, u"no color"_s}};
    for (const auto& [copied, shown] : cases) {
        QGuiApplication::clipboard()->setText(copied);
        rgb.hex_input->selectAll();
        QTest::keySequence(rgb.hex_input, QKeySequence::Paste);
        EXPECT_EQ(rgb.hex_input->text(), shown);
    }
    EXPECT_EQ(shown_color(dialog), QColor(0x10, 0x20, 0x30));
}

TEST_F(ColorDialogTest, MovesOnlyWhenMarginIsDragged) {
    const QPoint position = dialog.pos();
    drag(square, {20, 20}, {60, 50});
    EXPECT_EQ(dialog.pos(), position);
    QTest::mousePress(&dialog, Qt::LeftButton, {}, {5, 5});
    // From (5, 5) to (45, 35) is a movement by (40, 30), which the dialog must follow exactly.
    QTest::mouseMove(&dialog, {45, 35});
    EXPECT_EQ(dialog.pos(), position + QPoint(40, 30));
}

TEST(ChooseColor, ReturnsColorOnlyIfAccepted) {
    const auto type_red = [](const QDialog& dialog) {
        QTest::keyClicks(dialog.focusWidget(), u"#FF0000"_s);  // the hex field has the focus
    };
    const QColor blue(0, 0, 255);
    // The action has to be registered first, because choose_color returns only after the dialog
    // has closed.
    when_open([&](QDialog& dialog) {
        type_red(dialog);
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
    });
    EXPECT_EQ(choose_color(nullptr, blue), QColor(255, 0, 0));
    when_open([&](QDialog& dialog) {
        type_red(dialog);
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Escape);
    });
    EXPECT_EQ(choose_color(nullptr, blue), std::nullopt);
    // Accepting without typing returns the color that was passed in.
    when_open([](QDialog& dialog) { QTest::keyClick(dialog.focusWidget(), Qt::Key_Return); });
    EXPECT_EQ(choose_color(nullptr, blue), blue);
}
