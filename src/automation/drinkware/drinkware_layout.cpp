#include "automation/drinkware/drinkware_layout.h"

#include <algorithm>

namespace drinkware {

namespace {

int half_of(int length) { return length >> 1; }  // rounds down below zero too, as the outer tiles need it

/// How many tiles lie side by side along one edge of the canvas.
int tile_count(int canvas, int tile, int step, bool clip_edges) {
    if (clip_edges) return canvas / step + 2;
    return tile > canvas ? 0 : (canvas - tile) / step + 1;
}

}  // namespace

int scaled(int length, double factor) {
    constexpr double FAR_OUTSIDE = 1e9;  // a huge gap must not leave the range of int
    return static_cast<int>(std::clamp(length * factor, 1.0, FAR_OUTSIDE));
}

QSize scaled(QSize size, int percent) {
    return {scaled(size.width(), percent / 100.0), scaled(size.height(), percent / 100.0)};
}

QSize fit_in_half(QSize canvas, QSize artwork, int scale_percent) {
    const QSize box = scaled(QSize(canvas.width() / 2, canvas.height()), scale_percent);
    const double ratio = std::min(static_cast<double>(box.width()) / artwork.width(),
                                  static_cast<double>(box.height()) / artwork.height());
    return {scaled(artwork.width(), ratio), scaled(artwork.height(), ratio)};
}

QPoint center_in_half(QSize canvas, Half half, QSize picture) {
    const int half_width = canvas.width() / 2;
    const int left = half == Half::Left ? 0 : half_width;
    return {left + (half_width - picture.width()) / 2, (canvas.height() - picture.height()) / 2};
}

QList<QPoint> tile_corners(QSize canvas, QSize tile, Gaps gaps, bool clip_edges) {
    const QSize step(scaled(tile.width(), 1 + gaps.horizontal), scaled(tile.height(), 1 + gaps.vertical));
    const int columns = tile_count(canvas.width(), tile.width(), step.width(), clip_edges);
    const int rows = tile_count(canvas.height(), tile.height(), step.height(), clip_edges);
    const QPoint origin(half_of(canvas.width() - (columns - 1) * step.width() - tile.width()),
                        half_of(canvas.height() - (rows - 1) * step.height() - tile.height()));
    const QRect area(QPoint(), canvas);
    QList<QPoint> corners;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int shift = row % 2 == 1 ? step.width() / 2 : 0;
            const QRect place(origin + QPoint(column * step.width() + shift, row * step.height()), tile);
            if (clip_edges ? area.intersects(place) : area.contains(place)) corners.append(place.topLeft());
        }
    return corners;
}

}  // namespace drinkware
