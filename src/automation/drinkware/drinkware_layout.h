#pragma once

#include <QList>
#include <QPoint>
#include <QRect>
#include <QSize>

/// Positions of artworks on the canvas of a drinkware product. Lengths are rounded down to whole pixels, so that
/// rounding doesn't extend an artwork beyond its area.
namespace drinkware {

/// Returns the length multiplied by `factor`, but at least one pixel.
int scaled(int length, double factor);
QSize scaled(QSize size, int percent);

enum class Half { Left, Right };

/// Returns the size of an artwork that is fitted into one half of the canvas and then scaled.
QSize fit_in_half(QSize canvas, QSize artwork, int scale_percent);

/// Returns the top left corner of a picture that is centered in one half of the canvas.
QPoint center_in_half(QSize canvas, Half half, QSize picture);

struct Gaps {
    double horizontal = 0;  ///< gap between two columns of tiles, as a fraction of the tile's width
    double vertical = 0;    ///< gap between two rows of tiles, as a fraction of the tile's height
};

/// Returns the top left corners of the tiles that cover a canvas, possibly none. Every other row is shifted by half the
/// width of a tile and its gap, unless tiles may be clipped and form a single column. Without `clip_edges`, the result
/// contains only tiles that fit completely.
QList<QPoint> tile_corners(QSize canvas, QSize tile, Gaps gaps, bool clip_edges);

}  // namespace drinkware
