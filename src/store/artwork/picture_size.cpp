#include "store/artwork/picture_size.h"

#include "store/artwork/png_file.h"

#include <QImageReader>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 MAX_MEGAPIXELS = 300;
// Limit for pictures that can't be read row by row. A picture of this size takes 400 MB with four bytes per pixel.
constexpr qint64 MAX_MEGAPIXELS_IN_MEMORY = 100;

}  // namespace

PictureSize read_picture_size(QIODevice& file) {
    const bool can_read_rows = PngRows::can_read(file);
    const QSize size = QImageReader(&file).size();
    file.seek(0);
    const qint64 max_megapixels = can_read_rows ? MAX_MEGAPIXELS : MAX_MEGAPIXELS_IN_MEMORY;
    if (qint64{size.width()} * size.height() <= max_megapixels * 1'000'000) return {size, {}};
    QString error = u"The image is too large (%1x%2 px). The limit is %3 million pixels"_s.arg(size.width())
                        .arg(size.height())
                        .arg(max_megapixels);
    if (!can_read_rows) error += u", or %1 million for a PNG without interlacing"_s.arg(MAX_MEGAPIXELS);
    return {size, error + u'.'};
}
