#pragma once

#include <QList>
#include <QPoint>
#include <QRect>
#include <QSize>

/// Where artworks go on a drinkware product's canvas. Lengths are cut to whole pixels, never rounded up, so that
/// nothing grows over its edge.
namespace drinkware {

/// A length at a scale, at least one pixel.
int scaled(int length, double factor);
QSize scaled(QSize size, int percent);

enum class Half { Left, Right };

/// The size of an artwork fitted into one half of the canvas at a scale in percent.
QSize fit_in_half(QSize canvas, QSize artwork, int scale_percent);

/// The top left corner of a picture in the middle of its half.
QPoint center_in_half(QSize canvas, Half half, QSize picture);

struct Gaps {
    double horizontal = 0;  ///< as a part of the tile's width
    double vertical = 0;    ///< as a part of its height
};

/// The top left corners of the tiles that cover a canvas, every other row shifted by half a step. Either the canvas
/// cuts the outer tiles, or only whole tiles are laid: then there may be none.
QList<QPoint> tile_corners(QSize canvas, QSize tile, Gaps gaps, bool clip_edges);

}  // namespace drinkware
