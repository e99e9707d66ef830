#pragma once

#include <QColorSpace>
#include <QRect>
#include <QSize>
#include <QString>

#include <vector>

/// Pixels of a decoded artwork without its invisible margins: each row is stored from its first to its last visible
/// pixel. This saves memory, because print designs are large and mostly transparent around the edges.
class ArtworkPixels {
public:
    static constexpr qsizetype CHANNELS = 4;  ///< red, green, blue and straight alpha, 8 bits each

    struct Row {
        int left = 0;
        std::vector<uchar> rgba;
    };

    /// Reads a picture in any format that Qt supports. Throws std::exception with the reason if that fails.
    static ArtworkPixels read(const QString& path);

    QSize size() const { return size_; }
    const QColorSpace& color_space() const { return color_space_; }  ///< color space read from the file; may be invalid
    QRect visible_rect() const { return visible_rect_; }             ///< bounds of the visible pixels; empty if none
    const Row& row(int y) const { return rows_[static_cast<std::size_t>(y)]; }

private:
    ArtworkPixels(QSize size, const QColorSpace& color_space);
    void add_row(const uchar* rgba);

    QSize size_;
    QColorSpace color_space_;
    QRect visible_rect_;
    std::vector<Row> rows_;
};
