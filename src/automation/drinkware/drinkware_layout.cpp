#include "automation/drinkware/drinkware_layout.h"

#include <algorithm>

namespace drinkware {

namespace {

/// Halves a length and rounds down, even if it is negative, because outer tiles may start outside the canvas.
int floor_half(int length) { return length >> 1; }

/// Returns how many tiles to place along one edge of the canvas. With `clip_edges`, outer ones may lie outside it.
int tile_count(int canvas, int tile, int step, bool clip_edges) {
    const bool hides_two = step - tile >= canvas;  // two centered tiles would leave the whole canvas between them
    if (clip_edges) return hides_two ? 1 : canvas / step + 2;
    return tile > canvas ? 0 : (canvas - tile) / step + 1;
}

}  // namespace

int scaled(int length, double factor) {
    // Huge gaps between tiles could otherwise make a length too large for an int.
    constexpr double MAX_LENGTH = 1e9;
    return static_cast<int>(std::clamp(length * factor, 1.0, MAX_LENGTH));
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
    const QPoint origin(floor_half(canvas.width() - (columns - 1) * step.width() - tile.width()),
                        floor_half(canvas.height() - (rows - 1) * step.height() - tile.height()));
    const QRect area(QPoint(), canvas);
    QList<QPoint> corners;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            // A shift could move the tiles of a single column off the canvas.
            const bool is_shifted = row % 2 == 1 && !(clip_edges && columns == 1);
            const int shift = is_shifted ? step.width() / 2 : 0;
            const QRect place(origin + QPoint(column * step.width() + shift, row * step.height()), tile);
            if (clip_edges ? area.intersects(place) : area.contains(place)) corners.append(place.topLeft());
        }
    return corners;
}

}  // namespace drinkware
