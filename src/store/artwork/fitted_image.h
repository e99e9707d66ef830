#pragma once

#include <QFile>
#include <QImage>
#include <QSize>

struct FittedImage {
    QImage image;         ///< null if the file can't be read completely or the picture is too large
    QSize original_size;  ///< size before scaling; empty if `image` is null
};

/// Reads a picture and scales it to fit into `bounds`. The file's position must be 0. Scales a large PNG row by row
/// while reading, unless it is interlaced, since the decoded picture can take hundreds of megabytes of memory.
FittedImage read_fitted(QFile& file, QSize bounds);
