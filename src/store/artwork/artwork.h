#pragma once

#include "store/records/fingerprint.h"

#include <QFile>
#include <QImage>
#include <QSize>
#include <QString>

/// What a card knows of an artwork file. Nothing here touches a widget. Any look at a file can take seconds when its
/// folder lies on a network: call all of this from the `pictures` pool.
namespace artwork {

inline constexpr QSize RECOMMENDED_SIZE{4500, 5400};
inline constexpr QSize THUMBNAIL_SIZE{126, 150};

/// Whether a picture may lie there: in a plain file, or a link to one. The path can come from a stranger's workbook,
/// and a device or a pipe would keep whoever opens it for good.
bool is_file(const QString& path);

/// Whether the marketplace would take what lies there.
bool is_usable(const QString& path);

/// Opens an artwork to read it. Whatever reads one begins here.
bool open(QFile& file, QString* reason = nullptr);

enum class Verdict { Rejected, TooSmall, Good };

struct Inspection {
    Verdict verdict = Verdict::Rejected;
    QString message;         ///< for the user, plain text
    QString path;            ///< in the platform's own form; empty for a file that can never be an artwork
    QString wrong_format{};  ///< "JPEG" if that is what the file holds, despite its extension
};

/// Checks a file by its name, length and header only.
Inspection inspect(const QString& path);

/// Whether a PNG lacks its end, as a copy does that broke off: its header says nothing of that.
bool is_cut_off(const QString& path);

/// Of what the file holds, whatever its name; 0 when it can't be read. Of a large one only the ends are read: there PNG
/// files keep the picture's size and checksum.
Mark file_mark(const QString& path);

struct Intake {
    Inspection inspection;
    QImage thumbnail;
    Mark mark = 0;
};

/// Checks a file that the user chose by decoding it whole, and makes its thumbnail on the way. Thumbnails fit into
/// THUMBNAIL_SIZE on a screen with this many pixels to a unit, and carry that ratio.
Intake take_in(const QString& path, qreal pixel_ratio = 1);

/// The artwork's thumbnail, from its cache file when that still belongs to it and fits the screen. Null when the
/// artwork cannot be read.
QImage thumbnail(const QString& path, qreal pixel_ratio = 1);

struct Look {
    bool exists = false;
    Inspection inspection;
    QImage thumbnail;
    Mark mark = 0;  ///< see file_mark()
};

/// All that a card from the store shows of its artwork. One that can't be decoded is rejected, whatever its header
/// says.
Look look(const QString& path, qreal pixel_ratio = 1);

QString thumbnail_file(const QString& path);

}  // namespace artwork
