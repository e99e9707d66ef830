#pragma once

#include <QByteArray>
#include <QColorSpace>
#include <QFileDevice>
#include <QImage>
#include <QSize>

struct png_struct_def;
struct png_info_def;

/// Decodes a PNG row by row. A print-size artwork decoded whole takes a hundred megabytes, and filling them costs as
/// much time as scaling the picture.
class PngRows {
public:
    /// False for other formats and for interlaced pictures, whose rows are not complete before the end.
    static bool can_read(QIODevice& file);

    explicit PngRows(QIODevice& file);  ///< throws std::runtime_error, as next() does
    ~PngRows();
    Q_DISABLE_COPY_MOVE(PngRows)

    QSize size() const;
    QColorSpace color_space() const;  ///< by the file's colour profile; invalid without one that Qt can read
    void next(uchar* rgba);           ///< the next row from the top, 8 bits for each channel, straight alpha
    void finish();                    ///< checks what follows the last row: a file that is cut off there is damaged too

private:
    QByteArray reason_;
    png_struct_def* png_;
    png_info_def* info_;
};

/// Converts a picture to sRGB if its color space comes from a color profile. A mere gamma value doesn't count.
void convert_to_srgb(QImage& image);

/// Writes a picture of Format_RGBA8888 with its dots per metre. Qt's own writer tries five ways to prepare each row,
/// which takes longer than packing it. Throws std::runtime_error.
void write_png(QFileDevice& file, const QImage& image);
