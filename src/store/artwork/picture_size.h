#pragma once

#include <QIODevice>
#include <QSize>
#include <QString>

/// What a picture's header says.
struct PictureSize {
    QSize pixels;       ///< empty for a file that is no picture
    QString complaint;  ///< why the picture is too large to be decoded; null for any other
};

/// To be asked before a picture is decoded: a file of a few megabytes can hold billions of pixels. Takes a file at its
/// beginning and leaves it there.
PictureSize read_picture_size(QIODevice& file);
