#pragma once

#include "store/records/fingerprint.h"

#include <QFile>
#include <QImage>
#include <QSize>
#include <QString>

/// Functions that read and check artwork files. They block while they access a file, which can take seconds if it is in
/// a network folder.
namespace artwork {

inline constexpr QSize RECOMMENDED_SIZE{4500, 5400};
inline constexpr QSize THUMBNAIL_SIZE{126, 150};

/// Returns whether the path leads to a regular file, directly or through a link. Some systems also report devices as
/// regular files, so read the file only with open().
bool is_file(const QString& path);

/// Returns whether inspect() doesn't reject the file, and its end isn't missing.
bool is_usable(const QString& path);

/// Opens an artwork for reading. Use this instead of QFile::open(), because it refuses devices, pipes and empty files.
/// On failure, returns false and stores the reason in `reason`.
bool open(QFile& file, QString* reason = nullptr);

enum class Verdict { Rejected, TooSmall, Good };

struct Inspection {
    Verdict verdict = Verdict::Rejected;
    QString message;         ///< plain text that is shown to the user
    QString path;            ///< path with native separators; empty if the file is missing, over 25 MB or not a .png
    QString wrong_format{};  ///< format of a picture that is wrongly named .png, such as "JPEG"; otherwise empty
};

/// Checks the name, size and header of a file, but not whether the picture can be decoded.
Inspection inspect(const QString& path);

/// Returns whether the end of a PNG is missing, for example after an interrupted copy. inspect() doesn't detect that.
bool is_truncated(const QString& path);

/// Returns a fingerprint of the file's content; 0 if the file can't be read. Reads only the beginning and the end of a
/// large file: in a PNG, they contain the picture's size and checksum.
Fingerprint file_fingerprint(const QString& path);

struct DecodedArtwork {
    Inspection inspection;
    QImage thumbnail;
    Fingerprint fingerprint = 0;
};

/// Decodes the whole picture in a file that the user has chosen, in order to check it and create its thumbnail. The
/// thumbnail fits into THUMBNAIL_SIZE on a screen with the device pixel ratio `pixel_ratio`.
DecodedArtwork decode(const QString& path, qreal pixel_ratio = 1);

/// Returns the artwork's thumbnail; null on failure. Uses the cached thumbnail if it is up to date and has the right
/// size for the screen.
QImage thumbnail(const QString& path, qreal pixel_ratio = 1);

struct Details {
    bool exists = false;
    Inspection inspection;
    QImage thumbnail;
    Fingerprint fingerprint = 0;  ///< result of file_fingerprint()
};

/// Checks an artwork, and reads its thumbnail and fingerprint. Also rejects a file with a valid header that can't be
/// decoded, unless there is a cached thumbnail.
Details read_details(const QString& path, qreal pixel_ratio = 1);

QString thumbnail_file(const QString& path);  ///< path of the cached thumbnail of the artwork at `path`

}  // namespace artwork
