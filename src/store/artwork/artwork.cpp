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
constexpr qint64 SAME_TIME_MS = 2000;  // some file systems keep no finer times
constexpr QByteArrayView PNG_BEGINNING{"\x89PNG\r\n\x1A\n"};
constexpr QByteArrayView PNG_END{"IEND\xAE\x42\x60\x82"};

artwork::Inspection rejected(const QString& message) { return {artwork::Verdict::Rejected, message, {}}; }

double megabytes(const QFileInfo& file) { return static_cast<double>(file.size()) / (1024.0 * 1024.0); }

/// Native separators, no doubled ones and no "."; ".." stays, since it may lead through a link.
QString plain_path(const QString& path) {
    QString plain = QDir::fromNativeSeparators(path);
    const bool network_share = plain.startsWith(u"//");
    QStringList parts = plain.split(u'/', Qt::SkipEmptyParts);
    parts.removeAll(u"."_s);
    const QString root = network_share ? u"//"_s : plain.startsWith(u'/') ? u"/"_s : u""_s;
    return QDir::toNativeSeparators(root + parts.join(u'/'));
}

/// The checks that need no look into the file. Nothing to complain about gives a null message.
QString complaint(const QString& path) {
    if (path.isEmpty()) return u"No image detected. Please choose a PNG file."_s;
    const QFileInfo file(path);
    if (!artwork::is_file(path)) return u"The selected file could not be found."_s;
    if (file.suffix().compare(u"png", Qt::CaseInsensitive) != 0 || file.completeBaseName().isEmpty())
        return u"Error: Only PNG files are accepted."_s;
    if (megabytes(file) > MAX_MEGABYTES)
        return u"Error: File size (%1 MB) exceeds 25 MB."_s.arg(megabytes(file), 0, 'f', 2);
    return {};
}

artwork::Inspection judge(const QString& path, const PictureSize& picture) {
    if (!picture.complaint.isNull())
        return {artwork::Verdict::Rejected, u"Error: "_s + picture.complaint, plain_path(path)};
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

/// Returns "JPEG", for example. Empty for a PNG, and for a file that holds no readable picture. The marketplace goes by
/// what a file holds, not by its extension.
QString wrong_format(QFile& file) {
    if (file.peek(PNG_BEGINNING.size()) == PNG_BEGINNING) return {};
    return QString::fromLatin1(QImageReader::imageFormat(&file)).toUpper();
}

/// Keeps the thumbnail beside the artwork with the artwork's own time. A folder that can't be written is no failure:
/// the thumbnail is then made anew each time.
void keep_thumbnail(const QString& path, const QImage& thumbnail) {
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

/// A thumbnail made for another screen touches none of the edges, or goes beyond them.
bool fits(QSize size, QSize bounds) { return size.scaled(bounds, Qt::KeepAspectRatio) == size; }

QImage cached_thumbnail(const QString& path, qreal pixel_ratio) {
    const QFileInfo cache(artwork::thumbnail_file(path));
    QFile file(cache.filePath());
    if (!cache.exists() || qAbs(cache.lastModified().msecsTo(QFileInfo(path).lastModified())) > SAME_TIME_MS ||
        !artwork::open(file))
        return {};
    QImageReader reader(&file);
    if (!fits(reader.size(), bounds(pixel_ratio))) return {};  // whoever made it, it is not decoded at any size
    QImage image = reader.read();
    image.setDevicePixelRatio(pixel_ratio);
    return image;
}

FittedImage make_thumbnail(const QString& path, qreal pixel_ratio) {
    QFile file(path);
    if (!artwork::open(file)) return {};
    FittedImage made = read_fitted(file, bounds(pixel_ratio));
    if (made.image.isNull()) return made;
    convert_to_srgb(made.image);
    keep_thumbnail(path, made.image);
    made.image.setDevicePixelRatio(pixel_ratio);
    return made;
}

}  // namespace

namespace artwork {

bool is_file(const QString& path) { return !path.isEmpty() && QFileInfo(path).isFile(); }

bool is_usable(const QString& path) { return inspect(path).verdict != Verdict::Rejected && !is_cut_off(path); }

bool open(QFile& file, QString* reason) {
    // Some systems' devices pass for empty files.
    const bool may_hold_picture = is_file(file.fileName()) && file.size() > 0;
    if (may_hold_picture && files::open_to_read(file)) return true;
    if (reason) *reason = may_hold_picture ? file.errorString() : u"There is no picture."_s;
    return false;
}

Inspection inspect(const QString& path) {
    const QString message = complaint(path);
    if (!message.isNull()) return rejected(message);
    QFile file(path);
    if (!open(file)) return judge(path, {});
    const QString format = wrong_format(file);
    if (format.isEmpty()) return judge(path, read_picture_size(file));
    return {Verdict::Rejected,
            u"Error: This is a %1 file with the name of a PNG. Please save the picture as a PNG."_s.arg(format),
            plain_path(path), format};
}

bool is_cut_off(const QString& path) {
    QFile file(path);
    if (!open(file) || file.peek(PNG_BEGINNING.size()) != PNG_BEGINNING) return false;
    if (file.seek(file.size() - PNG_END.size()) && file.read(PNG_END.size()) == PNG_END) return false;
    // Some programs write more after the end: go from part to part, each with its length, name and checksum.
    for (qint64 part = PNG_BEGINNING.size(); file.seek(part);) {
        const QByteArray head = file.read(8);
        if (head.size() < 8) return true;
        if (head.endsWith("IEND")) return false;
        part += 12 + qint64{qFromBigEndian<quint32>(head.constData())};
    }
    return true;
}

Mark file_mark(const QString& path) {
    constexpr qint64 END_BYTES = 64 * 1024;
    QFile file(path);
    if (!open(file)) return 0;
    QByteArray ends = QByteArray::number(file.size()) + file.read(END_BYTES);
    if (file.seek(std::max(file.pos(), file.size() - END_BYTES))) ends += file.read(END_BYTES);
    return mark_of(ends);
}

Intake take_in(const QString& path, qreal pixel_ratio) {
    if (const Inspection before = inspect(path); before.verdict == Verdict::Rejected) return {before, {}};
    const FittedImage made = make_thumbnail(path, pixel_ratio);
    return {judge(path, {made.original_size, {}}), made.image, file_mark(path)};
}

QImage thumbnail(const QString& path, qreal pixel_ratio) {
    const QImage cached = cached_thumbnail(path, pixel_ratio);
    return cached.isNull() ? make_thumbnail(path, pixel_ratio).image : cached;
}

Look look(const QString& path, qreal pixel_ratio) {
    if (!QFileInfo::exists(path)) return {};
    Look seen{true, inspect(path), {}, file_mark(path)};
    if (seen.inspection.verdict == Verdict::Rejected) return seen;
    seen.thumbnail = thumbnail(path, pixel_ratio);
    if (seen.thumbnail.isNull()) seen.inspection = judge(path, {});
    return seen;
}

QString thumbnail_file(const QString& path) {
    const QFileInfo file(path);
    return file.path() + u"/thumbnails/thumb_v2_"_s + file.fileName();
}

}  // namespace artwork
