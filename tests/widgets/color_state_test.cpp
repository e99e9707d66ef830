/*
 * Checks the conversions between RGB, HSV, CMYK, opacity and hexadecimal numbers in ColorState,
 * without any widgets. Whole numbers cannot express each color exactly, so the state also has to
 * remember what was typed: the percentage, the CMYK numbers and the hue of a gray. Setting numbers
 * that are already shown must leave the more precise color untouched.
 */
#include "widgets/color/color_state.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

/// Returns the HSV, CMYK, opacity and hexadecimal numbers of a color in one line.
static QString to_text(const ColorState& state) {
    const auto& [hue, saturation, value] = state.hsv();
    const auto& [cyan, magenta, yellow, black] = state.cmyk();
    // Each arg call fills the lowest marker that is left, so the calls must follow the order of
    // the numbers. The percent sign after %8 is printed as it is.
    return u"%1 %2 %3, %4 %5 %6 %7, %8% %9"_s.arg(hue)
        .arg(saturation)
        .arg(value)
        .arg(cyan)
        .arg(magenta)
        .arg(yellow)
        .arg(black)
        .arg(state.alpha_percent())
        .arg(state.hex());
}

TEST(ColorState, CalculatesNumbersOfColor) {
    // Percentages are cut, not rounded. For gray 128, black is 1 - 128 / 255 = 49.8 percent and
    // gives 49, and opacity 254 is 99.6 percent and gives 99, so that only full opacity shows 100.
    const struct {
        QColor color;
        QString text;
    } cases[] = {
        {{255, 0, 0}, u"0 100 100, 0 100 100 0, 100% FF0000"_s},
        {{255, 0, 0, 128}, u"0 100 100, 0 100 100 0, 50% FF000080"_s},
        {{255, 0, 0, 254}, u"0 100 100, 0 100 100 0, 99% FF0000FE"_s},
        {{0, 0, 0, 51}, u"0 0 0, 0 0 0 100, 20% 00000033"_s},
        {{255, 255, 255, 0}, u"0 0 100, 0 0 0 0, 0% FFFFFF00"_s},
        {{128, 128, 128}, u"0 0 50, 0 0 0 49, 100% 808080"_s},
        {{100, 150, 200}, u"210 50 78, 50 24 0 21, 100% 6496C8"_s},
        {{255, 128, 0}, u"30 100 100, 0 49 100 0, 100% FF8000"_s},
    };
    for (const auto& [color, text] : cases) {
        EXPECT_EQ(to_text(ColorState(color)), text);
        // Starts from another color to show that nothing of it remains. Its hue is 0, the same as
        // the one expected for black, white and gray, so a kept hue makes no difference here.
        ColorState changed(QColor(9, 3, 3, 3));
        changed.set_color(color);
        EXPECT_EQ(to_text(changed), text);
    }
}

TEST(ColorState, ConvertsCmykToRgb) {
    const struct {
        CmykNumbers typed;
        QColor color;
    } cases[] = {
        {{0, 0, 0, 0}, {255, 255, 255}},   {{30, 60, 90, 100}, {0, 0, 0}},      {{50, 0, 0, 0}, {127, 255, 255}},
        {{20, 0, 0, 20}, {163, 204, 204}}, {{10, 20, 30, 40}, {137, 122, 107}},
    };
    // For 20, 0, 0, 20, red is 255 * 0.8 * 0.8 = 163.2 and becomes 163, and green and blue are 255
    // * 0.8 = 204. With black at 100 the color no longer tells the other inks, so the typed
    // numbers must be stored to be returned.
    for (const auto& [typed, color] : cases) {
        ColorState state(QColor(1, 2, 3));
        state.set_cmyk(typed);
        EXPECT_EQ(state.color(), color);
        EXPECT_EQ(state.cmyk(), typed);
    }
}

TEST(ColorState, UnchangedNumbersDoNotRoundColor) {
    // The second color is made from fractions and is finer than 8 bits per channel, so a
    // conversion to whole numbers and back would change it.
    for (const QColor& color : {QColor(100, 150, 200, 128), QColor::fromHsvF(0.123F, 0.456F, 0.789F, 0.5F)}) {
        ColorState state(color);
        state.set_rgb(color.red(), color.green(), color.blue());
        state.set_hsv(HsvNumbers(state.hsv()));
        state.set_cmyk(CmykNumbers(state.cmyk()));
        state.set_alpha_byte(color.alpha());
        // Opacity 128 already shows as 50 percent. Calculating it anew from 50 would give 127.
        state.set_alpha_percent(50);
        // The text is valid, but set_hex returns false because nothing changes.
        EXPECT_FALSE(state.set_hex(state.hex()));
        EXPECT_EQ(state.color(), color);
    }
}

TEST(ColorState, KeepsTypedOpacity) {
    const struct {
        int percent;
        int alpha;
        QString hex;
    } cases[] = {{0, 0, u"FF000000"_s},
                 {1, 2, u"FF000002"_s},
                 {50, 127, u"FF00007F"_s},
                 {99, 252, u"FF0000FC"_s},
                 {100, 255, u"FF0000"_s}};
    // One percent is 2.55 and is stored as 2, but 2 / 255 is 0.78 percent and would be shown as 0.
    // In the same way 50 would turn into 49, so the typed percentage has to be kept beside the
    // color.
    for (const auto& [percent, alpha, hex] : cases) {
        ColorState state(QColor(255, 0, 0, 7));
        state.set_alpha_percent(percent);
        EXPECT_EQ(state.color().alpha(), alpha);
        EXPECT_EQ(state.hex(), hex);

        state.set_rgb(0, 0, 255);
        EXPECT_EQ(state.alpha_percent(), percent) << "the typed percentage stays when another field changes";
        EXPECT_EQ(state.color().alpha(), alpha);
    }
}

TEST(ColorState, GrayKeepsPreviousHue) {
    ColorState state(QColor(0, 0, 255));
    // Black, gray and white have no hue, so the 240 degrees of the blue must survive all three in
    // a row.
    for (const int gray : {0, 128, 255}) {
        state.set_rgb(gray, gray, gray);
        EXPECT_EQ(state.hsv().hue, 240);
        EXPECT_NEAR(state.hue(), 240 / 360.0, 1e-4);
    }
    // The first call gives white, which does not contain the typed hue. The second raises only the
    // saturation and must still arrive at green.
    state.set_hsv({.hue = 120, .saturation = 0, .value = 100});
    state.set_hsv({.hue = 120, .saturation = 100, .value = 100});
    EXPECT_EQ(state.color().green(), 255);
    EXPECT_LT(state.color().red(), 5);
}

TEST(ColorState, ParsesHexadecimalColors) {
    const struct {
        const char* typed;
        const char* hex;  ///< parsed color; null if the input is invalid
    } cases[] = {
        {"00ff7F", "00FF7F80"},
        {"#00FF7F", "00FF7F80"},
        {" 00FF7F ", "00FF7F80"},
        {"00FF7F01", "00FF7F01"},
        {"#00FF7FFF", "00FF7F"},
        {"", nullptr},
        {"#", nullptr},
        {"0F7", nullptr},
        {"00FF7", nullptr},
        {"00FF7F0", nullptr},
        {"GG0000", nullptr},
        {"00FFZZ80", nullptr},
        {"+1+1+1", nullptr},
        {"-1-1-1-1", nullptr},
        {"##00FF7F", nullptr},
        {"00 F7F", nullptr},
        {"\xD9\xA1\xD9\xA1\xD9\xA1\xD9\xA1\xD9\xA1\xD9\xA1", nullptr},  // Arabic digits
    };
    for (const auto& [typed, hex] : cases) {
        // Opacity 128 is 80 in hexadecimal, which is why six valid digits are expected to end in
        // 80. Invalid input must leave the whole color as it was.
        ColorState state(QColor(255, 0, 0, 128));
        // The signs and the Arabic digits are there because general number parsing is too
        // generous: QString::toInt accepts "+1", and QChar::isDigit is true for digits of other
        // scripts.
        EXPECT_EQ(state.set_hex(QString::fromUtf8(typed)), hex != nullptr) << typed;
        EXPECT_EQ(state.hex().toStdString(), hex ? hex : "FF000080") << typed;
    }
}
