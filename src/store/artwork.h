#pragma once

#include <QImage>
#include <QSize>
#include <QString>

/// What a card knows of an artwork file. Nothing here touches a widget. Decoding and thumbnails take up to a second:
/// call what says so from the `files` pool.
namespace artwork {

inline constexpr QSize RECOMMENDED_SIZE{4500, 5400};
inline constexpr QSize THUMBNAIL_SIZE{126, 150};

enum class Verdict { Rejected, TooSmall, Good };

struct Inspection {
    Verdict verdict = Verdict::Rejected;
    QString message;  ///< for the user, plain text
    QString path;     ///< in the platform's own form; empty for a file that can never be an artwork
};

/// Checks a file by its name, length and header, in under a millisecond: enough for a card that comes from the store.
Inspection inspect(const QString& path);

struct Intake {
    Inspection inspection;
    QImage thumbnail;
};

/// Checks a file that the user chose by decoding it whole, and makes its thumbnail from the same image. Slow.
Intake take_in(const QString& path);

/// The artwork's thumbnail, from its cache file when that still belongs to it. Null when the artwork cannot be read.
/// Slow when it has to be made.
QImage thumbnail(const QString& path);

QString thumbnail_file(const QString& path);

}  // namespace artwork
