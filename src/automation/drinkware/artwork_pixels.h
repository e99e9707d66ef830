#pragma once

#include <QColorSpace>
#include <QRect>
#include <QSize>
#include <QString>

#include <vector>

/// A decoded artwork without its invisible margins: of each row it keeps the stretch from the first to the last
/// visible pixel. Designs for printing are mostly transparent around the edges, and large.
class ArtworkPixels {
public:
    static constexpr qsizetype CHANNELS = 4;  ///< red, green, blue and straight alpha, 8 bits each

    struct Row {
        int left = 0;
        std::vector<uchar> rgba;
    };

    /// Reads a picture of any format that Qt knows. Throws std::exception with the reason when it can't.
    static ArtworkPixels read(const QString& path);

    QSize size() const { return size_; }
    const QColorSpace& color_space() const { return color_space_; }  ///< of the pixels, as the file tells it
    QRect visible_rect() const { return visible_rect_; }             ///< empty when nothing is visible
    const Row& row(int y) const { return rows_[static_cast<std::size_t>(y)]; }

private:
    ArtworkPixels(QSize size, const QColorSpace& color_space);
    void add_row(const uchar* rgba);

    QSize size_;
    QColorSpace color_space_;
    QRect visible_rect_;
    std::vector<Row> rows_;
};
