#include "store/artwork/picture_size.h"

#include "store/artwork/png_file.h"

#include <QImageReader>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 MOST_MILLIONS = 300;
constexpr qint64 MOST_MILLIONS_AT_ONCE = 100;  // decoded whole, these take 400 MB and more

}  // namespace

PictureSize read_picture_size(QIODevice& file) {
    const bool has_rows = PngRows::can_read(file);
    const QSize size = QImageReader(&file).size();
    file.seek(0);
    const qint64 most = has_rows ? MOST_MILLIONS : MOST_MILLIONS_AT_ONCE;
    if (qint64{size.width()} * size.height() <= most * 1'000'000) return {size, {}};
    QString complaint = u"The picture is too large (%1x%2 px). It may have up to %3 million pixels"_s.arg(size.width())
                            .arg(size.height())
                            .arg(most);
    if (!has_rows) complaint += u", or %1 million as a PNG without interlacing"_s.arg(MOST_MILLIONS);
    return {size, complaint + u'.'};
}
