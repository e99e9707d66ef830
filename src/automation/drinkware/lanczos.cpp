/*
 * Resizes a part of an artwork with a Lanczos filter, first along the rows and then along the
 * columns. The weights for both directions are computed once and kept in a Job, which the threads
 * only read. Each thread has a Band with its own buffers and writes its own rows of the result, so
 * no locks are needed. Colors are blended premultiplied by alpha and divided by it again on
 * writing. The conversion to sRGB has to wait until all threads have ended.
 */
#include "automation/drinkware/lanczos.h"

#include "store/artwork/png_file.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <new>
#include <numbers>
#include <thread>

namespace {

constexpr std::size_t CHANNELS = ArtworkPixels::CHANNELS;
constexpr double LOBES = 3;
constexpr float FULL_ALPHA = 255;

using Pixel = std::array<float, CHANNELS>;  // colors are premultiplied by alpha
using PixelRow = std::vector<Pixel>;

double lanczos(double x) {
    // The formula would divide zero by zero here.
    if (x == 0) return 1;
    if (std::abs(x) >= LOBES) return 0;
    const double angle = std::numbers::pi * x;
    // The product of sinc(x) and sinc(x / 3). It is negative in places, about -0.135 at 1.5, so
    // blended values can fall below 0 or exceed 255.
    return LOBES * std::sin(angle) * std::sin(angle / LOBES) / (angle * angle);
}

/// Weights of the neighboring source pixels that are blended into one pixel of the result.
struct Blend {
    // Counted from the edge of the resampled part, not of the artwork.
    int first;
    std::vector<float> weights;

    int end() const { return first + static_cast<int>(weights.size()); }
};

Blend blend_at(double center, double scale, int length) {
    const double reach = LOBES * scale;
    // The window is cut off at the picture's edges. When 400 pixels become 100, the first result
    // pixel has its center at 2 and a reach of 12, so it uses the pixels 0 to 13 instead of -10 to
    // 13.
    const int first = std::max(0, static_cast<int>(std::lround(center - reach)));
    const int end = std::min(length, static_cast<int>(std::lround(center + reach)));
    std::vector<double> weights;
    double total = 0;
    for (int i = first; i < end; ++i) total += weights.emplace_back(lanczos((i + 0.5 - center) / scale));

    Blend blend{first, {}};
    blend.weights.reserve(weights.size());
    // Makes the weights add up to 1. Otherwise brightness and opacity would vary, above all at the
    // edges, where part of the window is missing.
    for (const double weight : weights) blend.weights.push_back(static_cast<float>(weight / total));
    return blend;
}

std::vector<Blend> blends_for(int from, int to) {
    const double step = static_cast<double>(from) / to;
    std::vector<Blend> all;
    all.reserve(static_cast<std::size_t>(to));
    // When shrinking, the filter widens with the step, so that no source pixel is skipped. When
    // enlarging, it stays at the width for scale 1, since a narrower one could miss its neighbors.
    // Pixel centers lie at half positions, hence the 0.5.
    for (int i = 0; i < to; ++i) all.push_back(blend_at((i + 0.5) * step, std::max(1.0, step), from));
    return all;
}

/// Input shared by all threads, each of which renders one band of the result.
struct Job {
    const ArtworkPixels& artwork;
    QRect part;
    std::vector<Blend> horizontal;
    std::vector<Blend> vertical;
};

/// Renderer for a range of the result's rows, from top to bottom. Each source row is resampled horizontally once and
/// kept while rows of the result need it.
class Band {
public:
    explicit Band(const Job& job)
        : job_(job), source_(static_cast<std::size_t>(job.part.width())), sum_(job.horizontal.size()) {
        // Enough rows for the largest vertical window, so that all rows of one blend fit in at the
        // same time.
        std::size_t max_rows = 0;
        for (const Blend& blend : job.vertical) max_rows = std::max(max_rows, blend.weights.size());
        resampled_rows_.assign(max_rows, PixelRow(job.horizontal.size()));
    }

    void render(int from, int to, uchar* result, qsizetype bytes_per_row) {
        int next = 0;
        for (int y = from; y < to; ++y) {
            const Blend& blend = job_.vertical[static_cast<std::size_t>(y)];
            // Windows only move down, so each source row is resampled once. A band that starts
            // further down jumps straight to its first window instead of working through the rows
            // above.
            for (next = std::max(next, blend.first); next < blend.end(); ++next) resample_row(next);
            blend_rows(blend);
            write(result + y * bytes_per_row);
        }
    }

private:
    // The rows form a ring. With 24 slots, row 24 replaces row 0, which no window needs any more
    // by then, because none spans more than 24 rows.
    PixelRow& resampled_row(int y) { return resampled_rows_[static_cast<std::size_t>(y) % resampled_rows_.size()]; }

    void load(int y) {
        const ArtworkPixels::Row& row = job_.artwork.row(job_.part.top() + y);
        // Stored rows lack their invisible margins, so columns that the row doesn't cover must not
        // keep pixels of the previous row.
        std::fill(source_.begin(), source_.end(), Pixel{});
        // Turns an index in the stored row into a column of the part. With row.left 15 and a part
        // that starts at 10, pixel 0 goes to column 5. With row.left 5, the shift is -5 and the
        // loop skips the first five pixels.
        const int shift = row.left - job_.part.left();
        const int length = static_cast<int>(row.rgba.size() / CHANNELS);
        const int end = std::min(length, job_.part.width() - shift);
        for (int x = std::max(0, -shift); x < end; ++x) {
            const uchar* const rgba = row.rgba.data() + static_cast<std::size_t>(x) * CHANNELS;
            const float alpha = rgba[3];
            // Without this factor, the invisible color of transparent pixels would bleed into the
            // edges of the design.
            const float factor = alpha / FULL_ALPHA;
            source_[static_cast<std::size_t>(x + shift)] = {rgba[0] * factor, rgba[1] * factor, rgba[2] * factor,
                                                            alpha};
        }
    }

    void resample_row(int y) {
        load(y);
        Pixel* out = resampled_row(y).data();
        for (const Blend& blend : job_.horizontal) {
            const Pixel* in = source_.data() + blend.first;
            Pixel sum{};
            for (const float weight : blend.weights) {
                for (std::size_t channel = 0; channel < CHANNELS; ++channel) sum[channel] += weight * (*in)[channel];
                ++in;
            }
            *out++ = sum;
        }
    }

    void blend_rows(const Blend& blend) {
        std::fill(sum_.begin(), sum_.end(), Pixel{});
        int y = blend.first;
        for (const float weight : blend.weights) {
            const PixelRow& row = resampled_row(y++);
            for (std::size_t x = 0; x < sum_.size(); ++x)
                for (std::size_t channel = 0; channel < CHANNELS; ++channel)
                    sum_[x][channel] += weight * row[x][channel];
        }
    }

    void write(uchar* rgba) const {
        // Adding 0.5 rounds to the nearest number, as the cast cuts off the fraction. The clamp
        // must come first, because casting a float outside the range of uchar is undefined.
        const auto byte = [](float value) { return static_cast<uchar>(std::clamp(value + 0.5F, 0.0F, FULL_ALPHA)); };
        for (const Pixel& pixel : sum_) {
            const uchar alpha = byte(pixel[3]);
            // Undoes the premultiplication with the unrounded alpha: a color of 50 at alpha 127.5
            // becomes 100. Where alpha rounds to 0, the colors become 0 too, which avoids a
            // division by zero.
            const float factor = alpha > 0 ? FULL_ALPHA / pixel[3] : 0;
            for (std::size_t channel = 0; channel < 3; ++channel) rgba[channel] = byte(pixel[channel] * factor);
            rgba[3] = alpha;
            rgba += CHANNELS;
        }
    }

    const Job& job_;
    PixelRow source_;
    std::vector<PixelRow> resampled_rows_;
    PixelRow sum_;
};

int band_count(int rows) {
    constexpr int MIN_ROWS_PER_THREAD = 64;
    // hardware_concurrency() may return 0 if the number is unknown.
    const int cores = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
    // With four cores, 200 rows give three bands, and 30 rows still give one.
    return std::clamp(rows / MIN_ROWS_PER_THREAD, 1, cores);
}

}  // namespace

QImage resample_lanczos(const ArtworkPixels& artwork, const QRect& part, QSize size) {
    QImage result(size, QImage::Format_RGBA8888);
    if (result.isNull()) throw std::bad_alloc();

    const Job job{artwork, part, blends_for(part.width(), size.width()), blends_for(part.height(), size.height())};
    const int count = band_count(size.height());
    // Allocate all memory before the threads start, because an exception in a thread would end the program.
    std::vector<Band> bands(static_cast<std::size_t>(count), Band(job));
    // Fetched once before the threads start, because bits() may detach the image and so isn't a
    // call for several threads.
    uchar* const pixels = result.bits();
    const qsizetype bytes_per_row = result.bytesPerLine();
    std::vector<std::jthread> threads;
    threads.reserve(bands.size());
    // The bounds join without gaps or overlaps: 200 rows in three bands are split into 0 to 66, 66
    // to 133 and 133 to 200, each without its end.
    for (int i = 0; i < count; ++i)
        threads.emplace_back([&band = bands[static_cast<std::size_t>(i)], pixels, bytes_per_row,
                              from = size.height() * i / count,
                              to = size.height() * (i + 1) / count] { band.render(from, to, pixels, bytes_per_row); });
    // Destroying a std::jthread waits for its end, so all rows are written after this line.
    threads.clear();
    // The blended values still belong to the artwork's color space, so the image must carry it
    // before the conversion.
    result.setColorSpace(artwork.color_space());
    convert_to_srgb(result);
    return result;
}
