/*
 * Creates the wide pictures for drinkware as temporary PNG files. Both generators read the front
 * artwork, resample it, copy the result onto a transparent canvas and save that. One places a
 * picture in each half, the other repeats the visible part as tiles. Helpers throw when something
 * fails, and the generators turn this into a warning and an empty path. Decoded artworks are
 * large, so each is released as soon as its resampled picture exists.
 */
#include "automation/drinkware/drinkware_artwork.h"

#include "automation/drinkware/drinkware_layout.h"
#include "automation/drinkware/lanczos.h"
#include "foundation/console.h"
#include "store/artwork/artwork.h"
#include "store/artwork/png_file.h"

#include <QDir>
#include <QFileInfo>
#include <QTemporaryFile>

#include <algorithm>
#include <cstring>
#include <new>
#include <optional>
#include <stdexcept>

namespace drinkware {

namespace {

using namespace Qt::StringLiterals;

// QImage counts dots per meter: 300 / 0.0254 is about 11811.
constexpr int DOTS_PER_METER_AT_300 = 11811;  // 300 dots per inch

QString reason(const std::exception& error) {
    // The what() of this exception is a technical text that would tell a user little.
    if (dynamic_cast<const std::bad_alloc*>(&error)) return u"There is not enough memory."_s;
    return QString::fromUtf8(error.what());
}

bool is_same_path(const QString& one, const QString& other) {
    // Compares only the text of the absolute paths. Two links to one file count as different,
    // which merely means that the file is read twice.
    const auto plain = [](const QString& path) { return QDir::cleanPath(QFileInfo(path).absoluteFilePath()); };
    return plain(one) == plain(other);
}

// Warns by itself when reading fails, so callers need only handle the empty result.
std::optional<ArtworkPixels> read(const QString& path, const Warn& warn, const QString& failure) {
    try {
        return ArtworkPixels::read(path);
    } catch (const std::exception& error) {
        warn(failure + reason(error));
        return std::nullopt;
    }
}

QImage empty_canvas(QSize size) {
    QImage canvas(size, QImage::Format_RGBA8888);
    // QImage doesn't throw when it gets no memory, but becomes null.
    if (canvas.isNull()) throw std::bad_alloc();
    // A new QImage has uninitialized pixels, and those that no picture covers would otherwise end
    // up in the file.
    canvas.fill(Qt::transparent);
    return canvas;
}

/// Copies a picture onto the canvas and clips it at the edges. Replaces what the canvas contains at this position,
/// without blending.
void copy_to_canvas(const QImage& picture, QPoint corner, QImage& canvas) {
    const QRect place = QRect(corner, picture.size()) & canvas.rect();
    if (place.isEmpty()) return;
    // The first pixel of the picture that lies on the canvas. For a picture 100 pixels wide at the
    // corner (-30, 10), place begins at (0, 10) and start is (30, 0), so 70 pixels of each row are
    // copied.
    const QPoint start = place.topLeft() - corner;
    constexpr qsizetype BYTES = ArtworkPixels::CHANNELS;
    // Rows are copied as raw bytes, so both images must have the same format with four bytes per
    // pixel.
    for (int y = 0; y < place.height(); ++y)
        std::memcpy(canvas.scanLine(place.y() + y) + place.x() * BYTES,
                    picture.constScanLine(start.y() + y) + start.x() * BYTES,
                    static_cast<std::size_t>(place.width() * BYTES));
}

QImage fitted(const ArtworkPixels& artwork, QSize canvas, int scale_percent) {
    const QRect whole(QPoint(), artwork.size());
    // Takes the whole artwork with its transparent margins, so the design keeps its place within
    // them. At 100 percent, an artwork of 3000 x 5600 on the tumbler's half of 1500 x 1400 gets
    // the ratio 0.25 and becomes 750 x 1400.
    return resample_lanczos(artwork, whole, fit_in_half(canvas, artwork.size(), scale_percent));
}

QImage side_by_side(QSize size, const QImage& left, const QImage& right) {
    QImage canvas = empty_canvas(size);
    copy_to_canvas(left, center_in_half(size, Half::Left, left.size()), canvas);
    // The order matters if a scale makes the pictures wider than their halves: where they overlap,
    // the right one replaces the left one. Pictures 750 pixels wide on a canvas of 3000 start at
    // 375 and 1875.
    copy_to_canvas(right, center_in_half(size, Half::Right, right.size()), canvas);
    return canvas;
}

QImage tiled(QSize size, const QImage& tile, const QList<QPoint>& corners) {
    QImage canvas = empty_canvas(size);
    for (const QPoint corner : corners) copy_to_canvas(tile, corner, canvas);
    return canvas;
}

QString save(QImage canvas, const QString& prefix) {
    canvas.setDotsPerMeterX(DOTS_PER_METER_AT_300);
    canvas.setDotsPerMeterY(DOTS_PER_METER_AT_300);
    QTemporaryFile file(QDir::temp().filePath(prefix + u"XXXXXX.png"_s));
    if (!file.open()) throw std::runtime_error(file.errorString().toStdString());
    write_png(file, canvas);
    // Only now is the file complete. If write_png() throws, the destructor still deletes the
    // partly written file.
    file.setAutoRemove(false);
    return file.fileName();
}

/// Returns the path of the back artwork, or that of the front artwork if there is no back artwork.
QString right_half_artwork(const QString& front, const QString& back, const QString& name) {
    // No back artwork is a normal case and needs no message, unlike a path whose file is missing.
    if (back.isEmpty()) return front;
    if (artwork::is_file(back)) return back;
    console::print(
        u"    - INFO: The back artwork for the %1 is missing, so the front artwork is used twice."_s.arg(name));
    return front;
}

}  // namespace

QString generate_double_artwork(const Product& product, const PrintOptions& options, const QString& front,
                                const QString& back, const Warn& warn) {
    const QString name = product.name();
    // Depends on whether a back path was given, not on whether its file turns out to be usable.
    const QString label = product.label + (back.isEmpty() ? QString() : u"_dual"_s);
    if (!artwork::is_file(front)) {
        warn(u"The front artwork for the %1 no longer exists."_s.arg(name));
        return {};
    }
    const QString second = right_half_artwork(front, back, name);
    std::optional<ArtworkPixels> artwork =
        read(front, warn, u"Could not open the front artwork for the %1: "_s.arg(name));
    if (!artwork) return {};

    try {
        const QImage left = fitted(*artwork, product.canvas, options.duplicate_scale);
        artwork.reset();  // frees its memory before the second artwork is loaded
        if (!is_same_path(front, second))
            artwork =
                read(second, warn,
                     u"Could not open the back artwork for the %1, so the front artwork is used twice: "_s.arg(name));
        // The left picture is reused if the back artwork is absent, is the same file or could not
        // be read. In the first two cases nothing is loaded a second time.
        const QImage right = artwork ? fitted(*artwork, product.canvas, options.duplicate_scale) : left;
        artwork.reset();
        return save(side_by_side(product.canvas, left, right), label + u"_double_"_s);
    } catch (const std::exception& error) {
        warn(u"Could not create the artwork for the %1: "_s.arg(name) + reason(error));
        return {};
    }
}

QString generate_pattern_artwork(const Product& product, const PrintOptions& options, const QString& front,
                                 const Warn& warn) {
    const QString name = product.name();
    if (!artwork::is_file(front)) {
        warn(u"The front artwork for the %1 no longer exists."_s.arg(name));
        return {};
    }
    std::optional<ArtworkPixels> artwork =
        read(front, warn, u"Could not open the front artwork for the %1: "_s.arg(name));
    if (!artwork) return {};
    const QRect visible = artwork->visible_rect();
    // scaled() returns at least one pixel, so an empty rectangle would still give a tile size, but
    // no pixels to fill the tile from.
    if (visible.isEmpty()) {
        warn(u"The front artwork for the %1 is completely transparent."_s.arg(name));
        return {};
    }

    // Only the visible part is repeated, because transparent margins would add to the gaps. A part
    // of 1000 x 800 at 25 percent gives tiles of 250 x 200.
    const QSize tile_size = scaled(visible.size(), options.pattern_scale_percent);
    const QList<QPoint> corners =
        tile_corners(product.canvas, tile_size, {options.pattern_horizontal_gap, options.pattern_vertical_gap},
                     options.pattern_clip_edges);
    const QString failure = u"Could not create the pattern for the %1: "_s.arg(name);
    // Without clipping, a tile wider or higher than the canvas leads to no corners. This is known
    // before the costly resampling starts.
    if (corners.isEmpty()) {
        warn(failure + u"No whole tile fits on it. Choose a smaller scale or \"Clip edges\" in the template."_s);
        return {};
    }

    try {
        const QImage tile = resample_lanczos(*artwork, visible, tile_size);
        // The tile is all that is needed from here on, so the artwork's memory is free before the
        // canvas is allocated.
        artwork.reset();
        return save(tiled(product.canvas, tile, corners), product.label + u"_pattern_"_s);
    } catch (const std::exception& error) {
        warn(failure + reason(error));
        return {};
    }
}

}  // namespace drinkware
