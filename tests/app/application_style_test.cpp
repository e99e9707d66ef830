/*
 * Drags a scroll bar handle from a point 4 pixels from the bar's start, in both orientations, with
 * the application's style sheet applied.
 */
#include "app/application_style.h"

#include "support/shown.h"

#include <QScrollBar>

#include <gtest/gtest.h>

/// Invisible arrow buttons must not cover the ends of the handle.
TEST(ApplicationStyle, ScrollBarHandleCanBeDraggedAtItsEnds) {
    for (const Qt::Orientation orientation : {Qt::Vertical, Qt::Horizontal}) {
        QScrollBar bar(orientation);
        bar.setStyleSheet(application_style());
        bar.setPageStep(30);
        // The distance runs along the bar. The 6 is the middle across it, since the bar below
        // becomes 12 pixels thick and 306 long.
        const auto point = [orientation](int distance) {
            return orientation == Qt::Vertical ? QPoint(6, distance) : QPoint(distance, 6);
        };
        bar.resize(point(300).x() + 6, point(300).y() + 6);
        show_active(bar);
        QTest::mousePress(&bar, Qt::LeftButton, {}, point(4));
        QTest::mouseMove(&bar, point(150));
        QTest::mouseRelease(&bar, Qt::LeftButton, {}, point(150));
        EXPECT_GT(bar.value(), 30);
    }
}
