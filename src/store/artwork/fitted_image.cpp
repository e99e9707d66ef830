#include "store/artwork/fitted_image.h"

#include "store/artwork/picture_size.h"
#include "store/artwork/png_file.h"

#include <QImageReader>

#include <algorithm>
#include <array>
#include <exception>
#include <vector>

namespace {

constexpr std::size_t CHANNELS = 4;
// Minimum width and height, in source pixels, of the areas that are averaged to one pixel each. In smaller areas,
// rounding the edges to whole source pixels would be visible.
constexpr int MIN_AREA_WIDTH = 8;

/// Calculation of one row of a reduced picture: each pixel is the average of an area in the original. Colors are
/// weighted by alpha, so that transparent pixels don't darken the edges.
class AreaAverage {
public:
    AreaAverage(int width, int areas)
        : edges_(static_cast<std::size_t>(areas) + 1), sums_(static_cast<std::size_t>(areas)) {
        for (std::size_t i = 0; i < edges_.size(); ++i)
            edges_[i] = static_cast<std::size_t>(static_cast<qint64>(width) * static_cast<qint64>(i) / areas);
    }

    void add_row(const uchar* rgba) {
        for (std::size_t i = 0; i < sums_.size(); ++i) add(rgba, edges_[i], edges_[i + 1], sums_[i]);
        ++rows_;
    }

    /// Writes one row of the result and starts the next one.
    void write_row(uchar* rgba) {
        for (std::size_t i = 0; i < sums_.size(); ++i, rgba += CHANNELS) {
            const quint64 pixels = (edges_[i + 1] - edges_[i]) * rows_;
            const quint64 alpha = sums_[i][3];
            for (std::size_t channel = 0; channel < 3; ++channel)
                rgba[channel] = alpha ? static_cast<uchar>((sums_[i][channel] + alpha / 2) / alpha) : 0;
            rgba[3] = static_cast<uchar>((alpha + pixels / 2) / pixels);
        }
        std::fill(sums_.begin(), sums_.end(), Sum{});
        rows_ = 0;
    }

private:
    using Sum = std::array<quint64, CHANNELS>;

    static void add(const uchar* rgba, std::size_t from, std::size_t end, Sum& sum) {
        quint32 red = 0;
        quint32 green = 0;
        quint32 blue = 0;
        quint32 alpha = 0;
        for (const uchar* pixel = rgba + from * CHANNELS; pixel != rgba + end * CHANNELS; pixel += CHANNELS) {
            red += quint32{pixel[0]} * pixel[3];
            green += quint32{pixel[1]} * pixel[3];
            blue += quint32{pixel[2]} * pixel[3];
            alpha += pixel[3];
        }
        sum[0] += red;
        sum[1] += green;
        sum[2] += blue;
        sum[3] += alpha;
    }

    std::vector<std::size_t> edges_;
    std::vector<Sum> sums_;
    quint64 rows_ = 0;
};

QImage read_rows(PngRows& png, QSize size) {
    QImage image(size, QImage::Format_RGBA8888);
    const QSize original = png.size();
    AreaAverage average(original.width(), size.width());
    std::vector<uchar> row(static_cast<std::size_t>(original.width()) * CHANNELS);
    int y = 0;
    for (int scaled_y = 0; scaled_y < size.height(); ++scaled_y) {
        const auto end = static_cast<int>(static_cast<qint64>(original.height()) * (scaled_y + 1) / size.height());
        for (; y < end; ++y) {
            png.next(row.data());
            average.add_row(row.data());
        }
        average.write_row(image.scanLine(scaled_y));
    }
    png.finish();
    image.setColorSpace(png.color_space());
    return image;
}

FittedImage read_whole(QFile& file, QSize bounds) {
    file.seek(0);
    // Convert before scaling: Qt would scale a picture with a palette to the same few colors, which leaves speckles.
    const QImage image = QImageReader(&file).read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    return {image.scaled(bounds, Qt::KeepAspectRatio, Qt::SmoothTransformation), image.size()};
}

}  // namespace

FittedImage read_fitted(QFile& file, QSize bounds) {
    if (!read_picture_size(file).error.isNull()) return {};
    if (!PngRows::can_read(file)) return read_whole(file, bounds);
    try {
        PngRows png(file);
        const QSize original = png.size();
        const QSize size = original.scaled(bounds, Qt::KeepAspectRatio).expandedTo({1, 1});
        if (original.width() < size.width() * MIN_AREA_WIDTH || original.height() < size.height() * MIN_AREA_WIDTH)
            return read_whole(file, bounds);
        return {read_rows(png, size), original};
    } catch (const std::exception&) {
        return {};
    }
}
