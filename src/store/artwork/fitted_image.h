#pragma once

#include <QFile>
#include <QImage>
#include <QSize>

struct FittedImage {
    QImage image;
    QSize original_size;  ///< both are null when the file could not be read whole
};

/// Reads a picture, from the file's beginning, at the size that fits into `bounds`. A large PNG is scaled while it is
/// read, row by row: decoded whole, an artwork for printing takes a hundred megabytes.
FittedImage read_fitted(QFile& file, QSize bounds);
