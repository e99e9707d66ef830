/*
 * Keeps a color in step with the rounded numbers that stand for it in HSV, CMYK and percent.
 * set_color() compares the new color with the previous one and recalculates only the numbers whose
 * source has changed. The setters for typed RGB, HSV and CMYK numbers reach it through
 * set_color_only(). Those for HSV and CMYK then store the typed numbers over the recalculated
 * ones, so this order matters.
 */
#include "widgets/color/color_state.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr double HUE_STEP = 1.0 / 36000;  // QColor stores the hue in hundredths of a degree
constexpr int LAST_DEGREE = 359;

// These functions round down, so that only the maximum becomes 100 %.

int byte_to_percent(int byte) { return byte * 100 / 255; }

int fraction_to_percent(double fraction) { return static_cast<int>(fraction * 100); }

// The color (255, 128, 0) has no black, and its magenta is 1 - 128 / 255 = 0.498, which becomes 49
// %. Cyan is 0 % and yellow 100 %.
CmykNumbers to_cmyk(const QColor& color) {
    const double red = color.red() / 255.0;
    const double green = color.green() / 255.0;
    const double blue = color.blue() / 255.0;
    const double black = 1 - std::max({red, green, blue});
    // For black, the divisor 1 - black in `ink` would be 0.
    if (black == 1) return {.black = 100};
    const auto ink = [black](double light) { return fraction_to_percent(((1 - light) - black) / (1 - black)); };
    return {ink(red), ink(green), ink(blue), fraction_to_percent(black)};
}

QColor from_cmyk(const CmykNumbers& numbers) {
    const auto light = [&numbers](int ink) {
        return static_cast<int>((255 * (1 - ink / 100.0)) * (1 - numbers.black / 100.0));
    };
    return {light(numbers.cyan), light(numbers.magenta), light(numbers.yellow)};
}

}  // namespace

ColorState::ColorState(const QColor& color) : color_(color), cmyk_(to_cmyk(color)) {
    // QColor reports a hue of -1 for black, white and gray. The state starts with 0 in this case.
    hue_ = std::max(color.hsvHueF(), 0.0F);
    alpha_ = color.alphaF();
    alpha_percent_ = fraction_to_percent(alpha_);
    hsv_ = {std::max(color.hsvHue(), 0), byte_to_percent(color.hsvSaturation()), byte_to_percent(color.value())};
}

QString ColorState::hex() const {
    // Pads each component to two digits, so 10 becomes "0A".
    const auto digits = [](int byte) { return u"%1"_s.arg(byte, 2, 16, QLatin1Char('0')).toUpper(); };
    const QString opaque = digits(color_.red()) + digits(color_.green()) + digits(color_.blue());
    return alpha_ < 1 ? opaque + digits(color_.alpha()) : opaque;
}

void ColorState::set_color(const QColor& color) {
    if (!color.isValid()) return;
    const QColor before = std::exchange(color_, color);

    const float hue = color.hsvHueF();
    // Keeps the exact hue from set_hue() if the new one differs only by QColor's rounding. The
    // negative hue of a gray is skipped too.
    if (hue >= 0 && std::abs(hue - hue_) > HUE_STEP) hue_ = hue;
    // A hue of 1 comes out as 360 degrees, one more than the largest number used for the hue.
    if (hue >= 0 && hue != before.hsvHueF()) hsv_.hue = std::min(color.hsvHue(), LAST_DEGREE);
    if (color.hsvSaturationF() != before.hsvSaturationF()) hsv_.saturation = byte_to_percent(color.hsvSaturation());
    if (color.valueF() != before.valueF()) hsv_.value = byte_to_percent(color.value());
    if (color.rgb() != before.rgb()) cmyk_ = to_cmyk(color);
    if (color.alphaF() != before.alphaF()) {
        alpha_ = color.alphaF();
        alpha_percent_ = fraction_to_percent(alpha_);
    }
}

void ColorState::set_hue(double hue) { hue_ = hue; }

void ColorState::set_alpha(double alpha) {
    color_.setAlphaF(static_cast<float>(alpha));
    // Keeps the exact value, since color_ stores the opacity with less precision.
    alpha_ = alpha;
    alpha_percent_ = fraction_to_percent(color_.alphaF());
}

// The following setters ignore unchanged numbers. Many of these numbers are rounded, so recalculating the color from
// them would change it slightly.

void ColorState::set_rgb(int red, int green, int blue) {
    const QColor color(red, green, blue);
    if (color.rgb() != color_.rgb()) set_color_only(color);
}

void ColorState::set_hsv(const HsvNumbers& typed) {
    if (typed == hsv_) return;
    const double hue = typed.hue / double{LAST_DEGREE};
    set_color_only(QColor::fromHsvF(static_cast<float>(hue), typed.saturation / 100.0F, typed.value / 100.0F));
    // Must follow set_color_only(), which recalculates both members. A typed hue of 358 is 358 /
    // 359 of the circle, which QColor rounds to 359.00 degrees, so the number would otherwise jump
    // to 359.
    hue_ = hue;
    hsv_ = typed;
}

void ColorState::set_cmyk(const CmykNumbers& typed) {
    if (typed == cmyk_) return;
    set_color_only(from_cmyk(typed));
    // Keeps inks that the color can't express: with 100 % black, 50 % cyan would otherwise return
    // to 0.
    cmyk_ = typed;
}

bool ColorState::set_hex(const QString& typed) {
    static const QRegularExpression DIGITS(u"^#?([0-9A-Fa-f]{6})([0-9A-Fa-f]{2})?$"_s);
    const QRegularExpressionMatch match = DIGITS.match(typed.trimmed());
    if (!match.hasMatch()) return false;
    QColor color(u'#' + match.captured(1));
    if (match.hasCaptured(2))
        color.setAlpha(match.captured(2).toInt(nullptr, 16));
    else
        color.setAlphaF(color_.alphaF());
    // Compares 8 bits per component, so text that merely repeats the current color doesn't replace
    // a finer opacity with a rounded one.
    if (color.rgba() == color_.rgba()) return false;
    set_color(color);
    return true;
}

void ColorState::set_alpha_byte(int typed) {
    if (typed != color_.alpha()) set_alpha(typed / 255.0);
}

void ColorState::set_alpha_percent(int typed) {
    if (typed == alpha_percent_) return;
    // 50 % gives the byte 127, which would convert back to 49 %. For this reason, the typed
    // percentage is stored as it is.
    color_.setAlpha(typed * 255 / 100);
    alpha_ = typed / 100.0;
    alpha_percent_ = typed;
}

/// Sets the color but keeps the current opacity.
void ColorState::set_color_only(QColor color) {
    // With equal opacity on both sides, set_color() leaves alpha_ and alpha_percent_ alone.
    color.setAlphaF(color_.alphaF());
    set_color(color);
}
