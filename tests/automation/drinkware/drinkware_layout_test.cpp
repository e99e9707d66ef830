/*
 * These tests compare the pure geometry behind the drinkware artwork with tables of expected
 * numbers: the size and position of a picture in each half of the canvas, and the corners of a
 * pattern's tiles. No pictures are involved, so extreme sizes and gaps cost nothing.
 */
#include "automation/drinkware/drinkware_layout.h"
#include "automation/drinkware/drinkware_artwork.h"

#include <gtest/gtest.h>

#include <QMap>

using namespace drinkware;

namespace {

constexpr QSize TUMBLER_CANVAS = TUMBLER.canvas;
constexpr QSize MUG_CANVAS = CERAMIC_MUG.canvas;

QPoint left(QSize canvas, QSize picture) { return center_in_half(canvas, Half::Left, picture); }
QPoint right(QSize canvas, QSize picture) { return center_in_half(canvas, Half::Right, picture); }

/// Returns the x coordinates of a pattern's tiles, grouped by the y coordinate of their row.
QMap<int, QList<int>> rows(const QList<QPoint>& corners) {
    QMap<int, QList<int>> found;
    for (const QPoint corner : corners) found[corner.y()].append(corner.x());
    return found;
}

}  // namespace

TEST(DrinkwareLayout, CentersArtworkInEachHalf) {
    // In the first case, a height of 1400 gives a width of 1400 * 4500 / 5400 = 1166.7, rounded
    // down to 1166, and (1500 - 1166) / 2 = 167 pixels remain at the left. The last case would be
    // less than a pixel high, but a side never becomes 0 here.
    const struct {
        QSize canvas, artwork;
        int scale;
        QSize fitted;
        QPoint left, right;
    } cases[] = {
        {TUMBLER_CANVAS, {4500, 5400}, 100, {1166, 1400}, {167, 0}, {1667, 0}},
        {MUG_CANVAS, {4500, 5400}, 90, {787, 944}, {281, 53}, {1631, 53}},
        {TUMBLER_CANVAS, {1000, 1000}, 100, {1400, 1400}, {50, 0}, {1550, 0}},
        {TUMBLER_CANVAS, {1000, 1000}, 30, {420, 420}, {540, 490}, {2040, 490}},
        {TUMBLER_CANVAS, {9000, 3}, 1, {15, 1}, {742, 699}, {2242, 699}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(fit_in_half(c.canvas, c.artwork, c.scale), c.fitted);
        // The position is computed from the expected size, so an error in fit_in_half() doesn't
        // make these checks fail, too.
        EXPECT_EQ(left(c.canvas, c.fitted), c.left);
        EXPECT_EQ(right(c.canvas, c.fitted), c.right);
    }
}

TEST(DrinkwareLayout, ShiftsEveryOtherRowOfTiles) {
    const struct {
        const char* what;
        QSize canvas, tile;
        // Gaps are fractions of the tile's size: 0.2 of 900 is 180, so tiles repeat every 1080
        // pixels.
        Gaps gaps;
        // If false, only tiles that lie completely on the canvas remain. A tile 1620 pixels high
        // never fits on 1400, which gives an empty result.
        bool clip_edges;
        // The grid is centered as a whole. In the first case, four tiles take 3 * 1080 + 900 =
        // 4140 pixels, so a row starts at (3000 - 4140) / 2 = -570, and the shifted row 540
        // further right at -30. With huge gaps, a single centered tile must remain, without any
        // overflow.
        QMap<int, QList<int>> rows;
    } cases[] = {
        // Tiles completely outside the canvas are omitted, such as the fourth tile of each shifted row.
        {"tumbler",
         TUMBLER_CANVAS,
         {900, 900},
         {0.2, 0.2},
         true,
         {{-830, {-570, 510, 1590, 2670}}, {250, {-30, 1050, 2130}}, {1330, {-570, 510, 1590, 2670}}}},
        {"whole tiles", TUMBLER_CANVAS, {900, 900}, {0.2, 0.2}, false, {{250, {510, 1590}}}},
        {"mug", MUG_CANVAS, {900, 900}, {0.2, 0.2}, true, {{-465, {-720, 360, 1440, 2520}}, {615, {-180, 900, 1980}}}},
        {"too tall for whole tiles", TUMBLER_CANVAS, {1350, 1620}, {0.2, 0.2}, false, {}},
        {"too tall, cut",
         TUMBLER_CANVAS,
         {1350, 1620},
         {0.2, 0.2},
         true,
         {{-1082, {-795, 825, 2445}}, {862, {15, 1635}}}},
        {"no gaps",
         TUMBLER_CANVAS,
         {500, 400},
         {0, 0},
         false,
         {{100, {0, 500, 1000, 1500, 2000, 2500}},
          {500, {250, 750, 1250, 1750, 2250}},
          {900, {0, 500, 1000, 1500, 2000, 2500}}}},
        {"gaps beyond any canvas", TUMBLER_CANVAS, {900, 900}, {1e300, 1e300}, true, {{250, {1050}}}},
        {"a horizontal gap wider than the canvas", MUG_CANVAS, {4500, 500}, {0.6, 1}, true, {{275, {-900}}}},
        {"a vertical gap higher than the canvas",
         MUG_CANVAS,
         {1350, 1620},
         {0.2, 1},
         true,
         {{-285, {-945, 675, 2295}}}},
    };
    for (const auto& c : cases) EXPECT_EQ(rows(tile_corners(c.canvas, c.tile, c.gaps, c.clip_edges)), c.rows) << c.what;
}
