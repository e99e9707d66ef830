#include "store/artwork/artwork.h"

#include "foundation/files.h"
#include "store/artwork/fitted_image.h"
#include "store/artwork/picture_size.h"
#include "store/artwork/png_file.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QImageReader>
#include <QtEndian>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr double MAX_MEGABYTES = 25;
constexpr qint64 SAME_TIME_MS = 2000;  // tolerance, since some file systems round times to two seconds
constexpr QByteArrayView PNG_SIGNATURE{"\x89PNG\r\n\x1A\n"};
constexpr QByteArrayView PNG_END{"IEND\xAE\x42\x60\x82"};

artwork::Inspection rejected(const QString& message) { return {artwork::Verdict::Rejected, message, {}}; }

double megabytes(const QFileInfo& file) { return static_cast<double>(file.size()) / (1024.0 * 1024.0); }

/// Returns the path with native separators and without "." and repeated separators. Keeps "..", since the folder before
/// it may be a link.
QString plain_path(const QString& path) {
    QString plain = QDir::fromNativeSeparators(path);
    const bool is_network_share = plain.startsWith(u"//");
    QStringList parts = plain.split(u'/', Qt::SkipEmptyParts);
    parts.removeAll(u"."_s);
    QString root;
    if (is_network_share)
        root = u"//"_s;
    else if (plain.startsWith(u'/'))
        root = u"/"_s;
    return QDir::toNativeSeparators(root + parts.join(u'/'));
}

/// Checks a file's existence, name and size without opening it. Returns an error message; null if there is none.
QString find_error(const QString& path) {
    if (path.isEmpty()) return u"No image detected. Please choose a PNG file."_s;
    const QFileInfo file(path);
    if (!artwork::is_file(path)) return u"The selected file could not be found."_s;
    if (file.suffix().compare(u"png", Qt::CaseInsensitive) != 0 || file.completeBaseName().isEmpty())
        return u"Error: Only PNG files are accepted."_s;
    if (megabytes(file) > MAX_MEGABYTES)
        return u"Error: File size (%1 MB) exceeds 25 MB."_s.arg(megabytes(file), 0, 'f', 2);
    return {};
}

artwork::Inspection inspect_size(const QString& path, const PictureSize& picture) {
    if (!picture.error.isNull()) return {artwork::Verdict::Rejected, u"Error: "_s + picture.error, plain_path(path)};
    const QSize size = picture.pixels;
    if (size.isEmpty()) return {artwork::Verdict::Rejected, u"Error: Could not read the PNG file."_s, plain_path(path)};
    const QString pixels = u"%1x%2 px"_s.arg(size.width()).arg(size.height());
    if (size.width() < artwork::RECOMMENDED_SIZE.width() || size.height() < artwork::RECOMMENDED_SIZE.height())
        return {artwork::Verdict::TooSmall,
                u"PNG loaded but dimensions are below 4500x5400 px (current: %1)."_s.arg(pixels), plain_path(path)};
    return {artwork::Verdict::Good,
            u"PNG loaded successfully (%1, %2 MB)"_s.arg(pixels).arg(megabytes(QFileInfo(path)), 0, 'f', 2),
            plain_path(path)};
}

QSize bounds(qreal pixel_ratio) { return (QSizeF(artwork::THUMBNAIL_SIZE) * pixel_ratio).toSize(); }

/// Returns the format of a picture that isn't a PNG, such as "JPEG". Returns an empty string for a PNG and for unknown
/// formats. The marketplace checks the content of a file, not its extension.
QString wrong_format(QFile& file) {
    if (file.peek(PNG_SIGNATURE.size()) == PNG_SIGNATURE) return {};
    return QString::fromLatin1(QImageReader::imageFormat(&file)).toUpper();
}

/// Caches the thumbnail in a file with the artwork's modification time, which later shows whether the thumbnail is up
/// to date. Ignores errors: without the file, the thumbnail is created again each time.
void write_cached_thumbnail(const QString& path, const QImage& thumbnail) {
    const QString file_name = artwork::thumbnail_file(path);
    QByteArray png;
    QBuffer buffer(&png);
    if (!thumbnail.save(&buffer, "PNG") || !QDir().mkpath(QFileInfo(file_name).path()) ||
        !files::write_atomically(file_name, png))
        return;
    QFile file(file_name);
    if (file.open(QIODevice::ReadWrite))
        file.setFileTime(QFileInfo(path).lastModified(), QFileDevice::FileModificationTime);
}

/// Returns whether a cached thumbnail of this size fits exactly into `bounds`. It doesn't if it was created for a
/// screen with another device pixel ratio.
bool has_size_for(QSize size, QSize bounds) { return size.scaled(bounds, Qt::KeepAspectRatio) == size; }

QImage read_cached_thumbnail(const QString& path, qreal pixel_ratio) {
    const QFileInfo cache(artwork::thumbnail_file(path));
    QFile file(cache.filePath());
    if (!cache.exists() || qAbs(cache.lastModified().msecsTo(QFileInfo(path).lastModified())) > SAME_TIME_MS ||
        !artwork::open(file))
        return {};
    QImageReader reader(&file);
    // Check the size before decoding, since other programs may have replaced the cache file with a huge picture.
    if (!has_size_for(reader.size(), bounds(pixel_ratio))) return {};
    QImage image = reader.read();
    image.setDevicePixelRatio(pixel_ratio);
    return image;
}

FittedImage create_thumbnail(const QString& path, qreal pixel_ratio) {
    QFile file(path);
    if (!artwork::open(file)) return {};
    FittedImage fitted = read_fitted(file, bounds(pixel_ratio));
    if (fitted.image.isNull()) return fitted;
    convert_to_srgb(fitted.image);
    write_cached_thumbnail(path, fitted.image);
    fitted.image.setDevicePixelRatio(pixel_ratio);
    return fitted;
}

}  // namespace

namespace artwork {

bool is_file(const QString& path) { return !path.isEmpty() && QFileInfo(path).isFile(); }

bool is_usable(const QString& path) { return inspect(path).verdict != Verdict::Rejected && !is_truncated(path); }

bool open(QFile& file, QString* reason) {
    // Exclude empty files, because some systems report devices as empty regular files.
    const bool may_hold_picture = is_file(file.fileName()) && file.size() > 0;
    if (may_hold_picture && files::open_for_reading(file)) return true;
    if (reason) *reason = may_hold_picture ? file.errorString() : u"The file is missing or empty."_s;
    return false;
}

Inspection inspect(const QString& path) {
    const QString message = find_error(path);
    if (!message.isNull()) return rejected(message);
    QFile file(path);
    if (!open(file)) return inspect_size(path, {});
    const QString format = wrong_format(file);
    if (format.isEmpty()) return inspect_size(path, read_picture_size(file));
    return {Verdict::Rejected,
            u"Error: This is a %1 file with the extension .png. Please save the image as a PNG."_s.arg(format),
            plain_path(path), format};
}

bool is_truncated(const QString& path) {
    QFile file(path);
    if (!open(file) || file.peek(PNG_SIGNATURE.size()) != PNG_SIGNATURE) return false;
    if (file.seek(file.size() - PNG_END.size()) && file.read(PNG_END.size()) == PNG_END) return false;
    // Some programs append data after the picture, so the end chunk may not be at the end of the file. Follow the chunk
    // lengths to find it.
    for (qint64 chunk = PNG_SIGNATURE.size(); file.seek(chunk);) {
        const QByteArray head = file.read(8);
        if (head.size() < 8) return true;
        if (head.endsWith("IEND")) return false;
        chunk += 12 + qint64{qFromBigEndian<quint32>(head.constData())};
    }
    return true;
}

Fingerprint file_fingerprint(const QString& path) {
    constexpr qint64 END_BYTES = 64 * 1024;
    QFile file(path);
    if (!open(file)) return 0;
    QByteArray ends = QByteArray::number(file.size()) + file.read(END_BYTES);
    if (file.seek(std::max(file.pos(), file.size() - END_BYTES))) ends += file.read(END_BYTES);
    return fingerprint_of(ends);
}

DecodedArtwork decode(const QString& path, qreal pixel_ratio) {
    if (const Inspection inspection = inspect(path); inspection.verdict == Verdict::Rejected) return {inspection, {}};
    const FittedImage fitted = create_thumbnail(path, pixel_ratio);
    return {inspect_size(path, {fitted.original_size, {}}), fitted.image, file_fingerprint(path)};
}

QImage thumbnail(const QString& path, qreal pixel_ratio) {
    const QImage cached = read_cached_thumbnail(path, pixel_ratio);
    return cached.isNull() ? create_thumbnail(path, pixel_ratio).image : cached;
}

Details read_details(const QString& path, qreal pixel_ratio) {
    if (!QFileInfo::exists(path)) return {};
    Details details{true, inspect(path), {}, file_fingerprint(path)};
    if (details.inspection.verdict == Verdict::Rejected) return details;
    details.thumbnail = thumbnail(path, pixel_ratio);
    if (details.thumbnail.isNull()) details.inspection = inspect_size(path, {});
    return details;
}

QString thumbnail_file(const QString& path) {
    const QFileInfo file(path);
    return file.path() + u"/thumbnails/thumb_v2_"_s + file.fileName();
}

}  // namespace artwork
