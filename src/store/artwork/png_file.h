#pragma once

#include <QByteArray>
#include <QColorSpace>
#include <QFileDevice>
#include <QImage>
#include <QSize>

struct png_struct_def;
struct png_info_def;

/// Decoder that reads a PNG row by row. Decoding a whole artwork at once would need about 100 MB of memory, and scaling
/// it would take twice as long.
class PngRows {
public:
    /// Returns whether the file is a PNG that can be read row by row. Interlaced pictures can't, because their rows are
    /// stored in several passes.
    static bool can_read(QIODevice& file);

    explicit PngRows(QIODevice& file);  ///< throws a std::exception on failure, as next() and finish() do
    ~PngRows();
    Q_DISABLE_COPY_MOVE(PngRows)

    QSize size() const;
    QColorSpace color_space() const;  ///< color profile; invalid if there is none that Qt can read
    void next(uchar* rgba);           ///< reads the next row: 8 bits per channel, not premultiplied
    void finish();                    ///< checks the data after the last row, so that a truncated file is detected

private:
    QByteArray reason_;
    png_struct_def* png_;
    png_info_def* info_;
};

/// Converts a picture with a color profile to sRGB. Ignores color spaces that Qt derives from a gamma value.
void convert_to_srgb(QImage& image);

/// Writes `image` and its resolution as a PNG. `image` must have the format QImage::Format_RGBA8888. Faster than Qt's
/// own writer, which spends more time on trying five filters for each row than on the compression. Throws a
/// std::exception on failure.
void write_png(QFileDevice& file, const QImage& image);
