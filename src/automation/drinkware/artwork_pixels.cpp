/*
 * Decodes a picture and keeps only the visible span of each row. A PNG that PngRows can read is
 * taken row by row, so it is never in memory as a whole. Other pictures are first decoded
 * completely by Qt. Both ways end in add_row(), which must get the rows from top to bottom,
 * because it takes the row's number from the count of rows stored so far.
 */
#include "automation/drinkware/artwork_pixels.h"

#include "store/artwork/artwork.h"
#include "store/artwork/picture_size.h"
#include "store/artwork/png_file.h"

#include <QImageReader>

#include <stdexcept>

namespace {

[[noreturn]] void fail(const QString& reason) { throw std::runtime_error(reason.toStdString()); }

QImage read_whole(QIODevice& file) {
    QImageReader reader(&file);
    // The content decides, so a picture with the wrong file extension can still be read.
    reader.setDecideFormatFromContent(true);
    QImage image = reader.read();
    if (image.isNull()) fail(reader.errorString());
    image = std::move(image).convertToFormat(QImage::Format_RGBA8888);
    // The picture was valid before, so a null image now means that the conversion got no memory.
    if (image.isNull()) throw std::bad_alloc();
    return image;
}

}  // namespace

ArtworkPixels ArtworkPixels::read(const QString& path) {
    QFile file(path);
    if (QString reason; !artwork::open(file, &reason)) fail(reason);
    if (const QString complaint = read_picture_size(file).error; !complaint.isNull()) fail(complaint);

    if (!PngRows::can_read(file)) {
        const QImage image = read_whole(file);
        ArtworkPixels pixels(image.size(), image.colorSpace());
        for (int y = 0; y < image.height(); ++y) pixels.add_row(image.constScanLine(y));
        return pixels;
    }
    PngRows png(file);
    ArtworkPixels pixels(png.size(), png.color_space());
    // One buffer serves all rows, since add_row() copies what it keeps.
    std::vector<uchar> row(static_cast<std::size_t>(png.size().width() * CHANNELS));
    for (int y = 0; y < png.size().height(); ++y) {
        png.next(row.data());
        pixels.add_row(row.data());
    }
    return pixels;
}

ArtworkPixels::ArtworkPixels(QSize size, const QColorSpace& color_space) : size_(size), color_space_(color_space) {
    rows_.reserve(static_cast<std::size_t>(size.height()));
}

void ArtworkPixels::add_row(const uchar* rgba) {
    const auto visible = [rgba](int x) { return rgba[x * CHANNELS + CHANNELS - 1] > 0; };
    int left = 0;
    int end = size_.width();
    while (left < end && !visible(left)) ++left;
    while (end > left && !visible(end - 1)) --end;
    // In a row of 10 pixels of which 3 to 6 are visible, left is 3 and end is 7, so 16 bytes are
    // stored. An invisible row leaves the bounds alone but is still stored, without pixels, so
    // that row(y) finds the right one.
    if (left < end) visible_rect_ |= QRect(left, static_cast<int>(rows_.size()), end - left, 1);
    rows_.push_back({left, {rgba + left * CHANNELS, rgba + end * CHANNELS}});
}
