#pragma once

#include <QIODevice>
#include <QSize>
#include <QString>

/// Size of a picture according to its header.
struct PictureSize {
    QSize pixels;   ///< empty if the size can't be read
    QString error;  ///< message if the picture is too large to be decoded; otherwise null
};

/// Reads the size of a picture. Call it before decoding: a file of a few megabytes can contain billions of pixels. The
/// file's position must be 0, and is 0 again afterwards.
PictureSize read_picture_size(QIODevice& file);
