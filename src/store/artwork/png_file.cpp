#include "store/artwork/png_file.h"

#include <png.h>

#include <new>
#include <stdexcept>

namespace {

constexpr int SIGNATURE_LENGTH = 8;
constexpr int INTERLACE_POSITION = 28;  // file offset of the interlace method; fixed, since the header comes first
constexpr char WRITE_FAILED[] = "The file could not be written. Is the disk full?";  // Qt often reports no reason
constexpr int FAST_COMPRESSION = 3;  // takes a third of the default level's time, but a third more space

void read_bytes(png_structp png, png_bytep bytes, std::size_t length) {
    auto* const file = static_cast<QIODevice*>(png_get_io_ptr(png));
    const auto size = static_cast<qint64>(length);
    if (file->read(reinterpret_cast<char*>(bytes), size) != size) png_error(png, "The file is incomplete.");
}

void write_bytes(png_structp png, png_bytep bytes, std::size_t length) {
    auto* const file = static_cast<QIODevice*>(png_get_io_ptr(png));
    const auto size = static_cast<qint64>(length);
    if (file->write(reinterpret_cast<const char*>(bytes), size) != size) png_error(png, WRITE_FAILED);
}

void skip_flush(png_structp) {}  // write_png() flushes the file at the end

void handle_error(png_structp png, png_const_charp reason) {
    *static_cast<QByteArray*>(png_get_error_ptr(png)) = reason;
    png_longjmp(png, 1);
}

void ignore_warning(png_structp, png_const_charp) {}

/// Runs an action that calls libpng, and throws if libpng reports an error. libpng then leaves the action with
/// longjmp(), which skips destructors, so the action must not create objects that need one.
template <typename Action>
void run_or_throw(png_structp png, const QByteArray& reason, Action action) {
    if (setjmp(png_jmpbuf(png)) != 0) throw std::runtime_error(reason.toStdString());
    action();
}

void request_rgba(png_structp png) {
    png_set_expand(png);
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xff, PNG_FILLER_AFTER);
}

struct Writer {
    QByteArray reason;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, &reason, handle_error, ignore_warning);
    png_infop info = png ? png_create_info_struct(png) : nullptr;

    Writer() = default;
    ~Writer() { png_destroy_write_struct(&png, &info); }
    Q_DISABLE_COPY_MOVE(Writer)
};

}  // namespace

bool PngRows::can_read(QIODevice& file) {
    const QByteArray start = file.peek(INTERLACE_POSITION + 1);
    return start.size() > INTERLACE_POSITION && start[INTERLACE_POSITION] == PNG_INTERLACE_NONE &&
           png_sig_cmp(reinterpret_cast<png_const_bytep>(start.constData()), 0, SIGNATURE_LENGTH) == 0;
}

PngRows::PngRows(QIODevice& file)
    : png_(png_create_read_struct(PNG_LIBPNG_VER_STRING, &reason_, handle_error, ignore_warning)),
      info_(png_ ? png_create_info_struct(png_) : nullptr) {
    try {
        if (!info_) throw std::bad_alloc();
        png_set_read_fn(png_, &file, read_bytes);
        run_or_throw(png_, reason_, [this] {
            png_read_info(png_, info_);
            request_rgba(png_);
            png_read_update_info(png_, info_);
        });
    } catch (...) {
        png_destroy_read_struct(&png_, &info_, nullptr);
        throw;
    }
}

PngRows::~PngRows() { png_destroy_read_struct(&png_, &info_, nullptr); }

QSize PngRows::size() const {
    return {static_cast<int>(png_get_image_width(png_, info_)), static_cast<int>(png_get_image_height(png_, info_))};
}

QColorSpace PngRows::color_space() const {
    png_charp name = nullptr;
    int compression = 0;
    png_bytep profile = nullptr;
    png_uint_32 length = 0;
    if (png_get_iCCP(png_, info_, &name, &compression, &profile, &length) == 0) return {};
    QColorSpace space = QColorSpace::fromIccProfile({reinterpret_cast<const char*>(profile), qsizetype{length}});
    // Some profiles have no description. Set one, because convert_to_srgb() ignores color spaces without a description.
    space.setDescription(QString::fromLatin1(name));
    return space;
}

void PngRows::next(uchar* rgba) {
    run_or_throw(png_, reason_, [this, rgba] { png_read_row(png_, rgba, nullptr); });
}

void PngRows::finish() {
    run_or_throw(png_, reason_, [this] { png_read_end(png_, nullptr); });
}

void convert_to_srgb(QImage& image) {
    // Ignore color spaces without a description, which Qt derives from a file's gamma value.
    if (!image.colorSpace().description().isEmpty()) image.convertToColorSpace(QColorSpace::SRgb);
}

void write_png(QFileDevice& file, const QImage& image) {
    const Writer writer;
    if (!writer.info) throw std::bad_alloc();
    const png_structp png = writer.png;
    png_set_write_fn(png, &file, write_bytes, skip_flush);
    run_or_throw(png, writer.reason, [png, info = writer.info, &image] {
        png_set_compression_level(png, FAST_COMPRESSION);
        png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_UP);
        png_set_IHDR(png, info, static_cast<png_uint_32>(image.width()), static_cast<png_uint_32>(image.height()), 8,
                     PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                     PNG_FILTER_TYPE_DEFAULT);
        png_set_pHYs(png, info, static_cast<png_uint_32>(image.dotsPerMeterX()),
                     static_cast<png_uint_32>(image.dotsPerMeterY()), PNG_RESOLUTION_METER);
        png_write_info(png, info);
        for (int y = 0; y < image.height(); ++y) png_write_row(png, image.constScanLine(y));
        png_write_end(png, nullptr);
    });
    if (!file.flush()) throw std::runtime_error(WRITE_FAILED);
}
