/*
 * Checks what ActivityChart shows to the eye and to a screen reader. One test grabs the finished
 * widget as an image and measures its bars by color through bars_of(); the other compares the
 * accessible description with the bins.
 */
#include "dashboard/activity_chart.h"
#include "foundation/app_config.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QImage>

using namespace Qt::StringLiterals;

namespace {

/// Heights of all bars of one color in the chart, and the distances between neighboring bars.
struct Bars {
    QList<int> heights;
    QList<int> distances;
};

// Counts matching pixels from y = 40 down in each column and records a bar where a column with the
// color follows one without it. The height comes from the bar's first column, and distances run
// from left edge to left edge, so 30 bars give 29 distances.
Bars bars_of(const QImage& chart, QLatin1StringView color) {
    Bars bars;
    int previous_x = -1;
    bool is_inside = false;
    for (int x = 0; x < chart.width(); ++x) {
        int height = 0;
        for (int y = 40; y < chart.height(); ++y) height += chart.pixelColor(x, y) == QColor(color);
        if (height > 0 && !is_inside) {
            bars.heights.append(height);
            if (previous_x >= 0) bars.distances.append(x - previous_x);
            previous_x = x;
        }
        is_inside = height > 0;
    }
    return bars;
}

}  // namespace

TEST(ActivityChartTest, BarHeightsMatchValues) {
    ActivityChart chart;
    chart.resize(700, 300);
    chart.show();
    QList<ChartBin> month;
    for (int day = 1; day <= 30; ++day) month.append({QString::number(day), 1 + day % 4, day % 2, 0});
    chart.show_bins(month);
    const auto& growth = *chart.findChild<QVariantAnimation*>();
    // The bars are measured after the growth animation, as they would be too short before.
    ASSERT_TRUE(wait_for([&] { return growth.state() == QVariantAnimation::Stopped; }));
    const QImage image = chart.grab().toImage();
    const Bars published = bars_of(image, AppConfig::SUCCESS_COLOR);
    ASSERT_EQ(published.heights.size(), 30);
    // Day 4 has the value 1 + 4 % 4 = 1, so its bar is one unit high.
    const int unit = published.heights[3];
    EXPECT_GT(unit, 30);
    for (int day = 1; day <= 30; ++day) EXPECT_EQ(published.heights[day - 1], unit * (1 + day % 4)) << day;
    EXPECT_EQ(published.distances, QList<int>(29, published.distances[0])) << "evenly spaced";
    EXPECT_EQ(bars_of(image, AppConfig::WARNING_COLOR).heights, QList<int>(15, unit));
    EXPECT_TRUE(bars_of(image, AppConfig::PRIMARY_ALT_COLOR).heights.isEmpty());
}

TEST(ActivityChartTest, DescribesValuesToScreenReaders) {
    ActivityChart chart;
    chart.show_bins({{u"Mon"_s}, {u"Tue"_s, 3, 1, 2}, {u"Wed"_s}, {u"Thu"_s, 1}});
    EXPECT_EQ(chart.accessibleDescription(),
              "Tue: Published 3, Drafts 1, Edit Mode 2; Thu: Published 1, Drafts 0, Edit Mode 0");
}
