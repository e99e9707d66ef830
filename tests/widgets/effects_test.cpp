/*
 * Checks the blur effect by reading pixels of the rendered window, and the shadow by reading the
 * properties of the effect set on the widget. Both are applied to the same white square on black.
 */
#include "widgets/effects.h"

#include <QGraphicsDropShadowEffect>
#include <QWidget>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// Window with a white square of 40 pixels in the middle of a black area.
struct EffectsTest : testing::Test {
    EffectsTest() {
        window.setStyleSheet(u"background: black"_s);
        window.resize(120, 120);
        square->setStyleSheet(u"background: white"_s);
        square->setGeometry(40, 40, 40, 40);
    }
    // Row 60 crosses the middle of the square, which covers the columns 40 to 79. Black gives 0
    // and white 255.
    int brightness_at(int x) { return window.grab().toImage().pixelColor(x, 60).lightness(); }

    QWidget window;
    QWidget* square = new QWidget(&window);
};

}  // namespace

TEST_F(EffectsTest, BlurStaysInsideWidget) {
    auto* blur = new FixedSizeBlurEffect;
    blur->setBlurRadius(20);
    square->setGraphicsEffect(blur);
    // Two pixels left of the square and well within the radius of 20, so a blur that spread beyond
    // the widget would brighten this pixel.
    EXPECT_EQ(brightness_at(38), 0);
    EXPECT_GT(brightness_at(60), 0);
}

TEST_F(EffectsTest, SecondShadowReplacesFirst) {
    apply_shadow(square);
    apply_shadow(square, 10, 1, 2);
    const auto shadows = square->findChildren<QGraphicsDropShadowEffect*>();
    const auto* shadow = qobject_cast<QGraphicsDropShadowEffect*>(square->graphicsEffect());
    ASSERT_TRUE(shadow);
    EXPECT_EQ(shadow->blurRadius(), 10);
    EXPECT_EQ(shadow->offset(), QPointF(1, 2));
    EXPECT_EQ(shadow->color(), QColor(0, 0, 0, 80));
}
