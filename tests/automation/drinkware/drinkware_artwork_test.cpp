/*
 * These tests generate artwork for a tumbler, either one picture on each half or a pattern of
 * tiles, and check single pixels of the saved result. The fixture writes source pictures to one
 * temporary folder and directs the generated files to another, so that leftovers of failed
 * attempts can be found there. Its helpers load the generated file and remember its path, while
 * warnings are collected in a list. If nothing could be created, the loaded image is null and a
 * warning tells the reason.
 */
#include "automation/drinkware/drinkware_artwork.h"
#include "support/disk.h"
#include "support/picture_header.h"

#include <gtest/gtest.h>

#include <QColorSpace>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QImage>
#include <QTemporaryDir>

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#endif

using namespace Qt::StringLiterals;
using drinkware::TUMBLER;

namespace {

// Fully transparent pixels are expected to be exactly this value, with no color left in them.
const QColor INVISIBLE(0, 0, 0, 0);
// With an alpha of 77, blending the picture twice or rounding its colors would change the pixel,
// which a comparison with an opaque color wouldn't reveal.
const QColor SEMI_TRANSPARENT_RED(200, 40, 20, 77);
const QColor BLUE(10, 20, 230);
constexpr PrintOptions FULL_SCALE{.duplicate_scale = 100};

class DrinkwareArtwork : public testing::Test {
protected:
    // Qt takes its folder for temporary files from TMPDIR on Unix. The variable must be set before
    // artwork is generated, or remaining_files() would look into the wrong folder.
    DrinkwareArtwork() { qputenv("TMPDIR", temporary_.path().toLocal8Bit()); }

    QString picture(const QString& name, QSize size, QColor color) {
        QImage image(size, QImage::Format_RGBA8888);
        image.fill(color);
        return saved(name, image);
    }

    QString saved(const QString& name, const QImage& image) {
        const QString path = artworks_.filePath(name);
        EXPECT_TRUE(image.save(path, "png"));
        return path;
    }

    // The file exists but can't be decoded, which has to be reported differently from a missing
    // file. It is closed, and its text thereby written, when the function returns.
    QString text_file(const QString& name) {
        QFile file(artworks_.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write("no picture") > 0);
        return file.fileName();
    }

    // The path is kept because tests check the file name as well. Loading an empty path gives a
    // null image, which is how tests recognize a failure.
    QImage doubled(const PrintOptions& options, const QString& front, const QString& back = {}) {
        path_ = drinkware::generate_double_artwork(product_, options, front, back, warn_);
        return QImage(path_);
    }

    QImage pattern(const PrintOptions& options, const QString& front) {
        path_ = drinkware::generate_pattern_artwork(product_, options, front, warn_);
        return QImage(path_);
    }

    QStringList remaining_files() const { return QDir(temporary_.path()).entryList(QDir::Files); }

    QTemporaryDir artworks_;
    QTemporaryDir temporary_;
    // This is a copy, so a test can change the canvas without affecting other tests.
    drinkware::Product product_ = TUMBLER;
    QString path_;
    QStringList warnings_;
    drinkware::Warn warn_ = [this](const QString& line) { warnings_.append(line); };
};

}  // namespace

TEST_F(DrinkwareArtwork, ShowsFrontArtworkOnBothHalves) {
    const QString front = picture(u"front.png"_s, {10, 10}, SEMI_TRANSPARENT_RED);
    const QImage image = doubled({.duplicate_scale = 30}, front);

    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_double_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.size(), QSize(3000, 1400));
    // 300 dots per inch divided by 0.0254 meters per inch is 11811.02, which PNG stores as a whole
    // number.
    EXPECT_EQ(image.dotsPerMeterX(), 11811) << "300 dots per inch";
    EXPECT_EQ(image.dotsPerMeterY(), 11811);
    // Each half is 1500 x 1400 pixels. The square fills 30 percent of the height, 420 pixels, so
    // it starts at (1500 - 420) / 2 = 540 and (1400 - 420) / 2 = 490; the right one starts 1500
    // pixels further. The pixels just inside and outside of two opposite corners prove position
    // and size.
    for (const int left : {540, 2040}) {
        EXPECT_EQ(image.pixelColor(left, 490), SEMI_TRANSPARENT_RED) << "semi-transparent colors are copied unchanged";
        EXPECT_EQ(image.pixelColor(left + 419, 909), SEMI_TRANSPARENT_RED);
        EXPECT_EQ(image.pixelColor(left - 1, 490), INVISIBLE);
        EXPECT_EQ(image.pixelColor(left + 420, 909), INVISIBLE);
        EXPECT_EQ(image.pixelColor(left, 489), INVISIBLE);
        EXPECT_EQ(image.pixelColor(left, 910), INVISIBLE);
    }
    EXPECT_TRUE(warnings_.isEmpty());
}

TEST_F(DrinkwareArtwork, PutsBackArtworkOnRightHalf) {
    const QString front = picture(u"front.png"_s, {10, 10}, SEMI_TRANSPARENT_RED);
    const QString back = picture(u"back.png"_s, {30, 14}, BLUE);
    // The front becomes 1400 x 1400 and starts at x = 50. The back picture is limited by the width
    // instead: 30 x 14 becomes 1500 x 700, so it starts at y = (1400 - 700) / 2 = 350.
    const QImage image = doubled(FULL_SCALE, front, back);

    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_dual_double_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.pixelColor(50, 0), SEMI_TRANSPARENT_RED);
    EXPECT_EQ(image.pixelColor(1500, 350), BLUE) << "scaled independently of the front";
    EXPECT_EQ(image.pixelColor(1500, 349), INVISIBLE);
}

TEST_F(DrinkwareArtwork, FallsBackToFrontArtwork) {
    const QString front = picture(u"front.png"_s, {10, 10}, SEMI_TRANSPARENT_RED);
    // A missing back picture is replaced silently, but one that can't be read causes a warning. In
    // both cases the front picture starts at 1500 + 50 on the right half.
    EXPECT_EQ(doubled(FULL_SCALE, front, u"/no/such.png"_s).pixelColor(1550, 0), SEMI_TRANSPARENT_RED);
    EXPECT_TRUE(warnings_.isEmpty());

    EXPECT_EQ(doubled(FULL_SCALE, front, text_file(u"back.png"_s)).pixelColor(1550, 0), SEMI_TRANSPARENT_RED);
    ASSERT_EQ(warnings_.size(), 1);
    EXPECT_TRUE(warnings_[0].startsWith(
        u"Could not open the back artwork for the tumbler, so the front artwork is used twice: "_s));
}

TEST_F(DrinkwareArtwork, TilesCanvasWithVisiblePart) {
    QImage artwork(400, 300, QImage::Format_RGBA8888);
    artwork.fill(Qt::transparent);
    // Only this area of 200 x 100 pixels is visible. The transparent margin has to be cut off
    // first, or it would widen the gaps between the tiles.
    for (int y = 100; y < 200; ++y)
        for (int x = 50; x < 250; ++x) artwork.setPixelColor(x, y, SEMI_TRANSPARENT_RED);
    const QString front = saved(u"front.png"_s, artwork);

    // Tiles of 200 x 100 at intervals of 300 x 100: the first complete one is at (50, 0).
    const PrintOptions options{.pattern_scale_percent = 100,
                               .pattern_horizontal_gap = 0.5,
                               .pattern_vertical_gap = 0,
                               .pattern_clip_edges = false};
    // Ten tiles in a row take 9 * 300 + 200 = 2900 pixels, which leaves 50 at each side. The 14
    // rows fill the height of 1400 exactly. The second row starts half a step, 150 pixels, further
    // right, at x = 200.
    const QImage image = pattern(options, front);
    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_pattern_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.size(), QSize(3000, 1400));
    EXPECT_EQ(image.dotsPerMeterX(), 11811);
    EXPECT_EQ(image.pixelColor(49, 0), INVISIBLE);
    EXPECT_EQ(image.pixelColor(50, 0), SEMI_TRANSPARENT_RED);
    EXPECT_EQ(image.pixelColor(249, 99), SEMI_TRANSPARENT_RED);
    EXPECT_EQ(image.pixelColor(250, 99), INVISIBLE);
    EXPECT_EQ(image.pixelColor(199, 100), INVISIBLE) << "the next row is shifted by half a step";
    EXPECT_EQ(image.pixelColor(200, 100), SEMI_TRANSPARENT_RED);

    // Default options: tiles of 60 x 30 at intervals of 72 x 36, clipped at the edges.
    const QImage standard = pattern({}, front);
    EXPECT_EQ(standard.pixelColor(0, 0), SEMI_TRANSPARENT_RED);
    EXPECT_EQ(standard.pixelColor(2999, 1399), SEMI_TRANSPARENT_RED);
    EXPECT_TRUE(warnings_.isEmpty());
}

TEST_F(DrinkwareArtwork, ConvertsColorProfiles) {
    // Each half is 30 x 20 pixels, so a single pixel grows to 20 x 20. The points (15, 10) and
    // (45, 10) are in the middle of the two pictures.
    product_.canvas = {60, 20};
    const QColor red(230, 40, 60, 77);
    const auto dot = [this](const QString& name, QColor stored, const QColorSpace& space) {
        QImage image(1, 1, QImage::Format_RGBA8888);
        image.fill(stored);
        // This only labels the pixel and doesn't convert it. The numbers passed for Display P3 and
        // Adobe RGB are therefore already those that stand for the same red in these color spaces.
        image.setColorSpace(space);
        return saved(name, image);
    };
    // Saves an interlaced copy of a PNG with a single pixel, for which only the header differs. The copy also contains
    // a gamma value, which some programs add and which must not count as a color profile.
    const auto interlaced = [](const QString& path) {
        const QByteArray header = picture_header({1, 1}, true).chopped(8);
        const QByteArray gamma = QByteArray::fromHex("0000000467414d410000b18f0bfc6105");
        // The new header replaces as many bytes as it has itself, and the gamma value is inserted
        // behind it. The pixel data can stay unchanged because the first pass of an interlaced PNG
        // already contains the only pixel.
        put(path + u"2"_s, header + gamma + contents(path).sliced(header.size()));
        return path + u"2"_s;
    };
    const QString plain = dot(u"plain.png"_s, red, {});
    const QString srgb = dot(u"srgb.png"_s, red, QColorSpace::SRgb);
    const QString display = dot(u"display_p3.png"_s, {211, 61, 67, 77}, QColorSpace::DisplayP3);
    const QString adobe = dot(u"adobe_rgb.png"_s, {198, 44, 62, 77}, QColorSpace::AdobeRgb);
    // Each of the four pictures is used once as the front and once, interlaced, as the back.
    for (const auto& [front, back] : {std::pair(plain, display), {srgb, plain}, {display, adobe}, {adobe, srgb}}) {
        const QImage image = doubled(FULL_SCALE, front, interlaced(back));
        EXPECT_EQ(image.pixelColor(15, 10), red) << qPrintable(front);
        EXPECT_EQ(image.pixelColor(45, 10), red) << qPrintable(back) << ", interlaced";
        EXPECT_EQ(pattern({}, front).pixelColor(0, 0), red) << qPrintable(front);
    }
    EXPECT_TRUE(warnings_.isEmpty());
}

TEST_F(DrinkwareArtwork, ExplainsWhyNoPictureWasCreated) {
    // At the default scale of 30 percent, a height of 4700 becomes 1410 pixels, just more than the
    // canvas height of 1400. No whole tile fits, although the picture itself is fine.
    const QString large = picture(u"large.png"_s, {100, 4700}, BLUE);
    const QString invisible = picture(u"invisible.png"_s, {5, 5}, QColor(255, 0, 0, 0));
    const QString text = text_file(u"text.png"_s);
    const QString huge = artworks_.filePath(u"huge.png"_s);
    // The file declares a huge size but contains no pixels to match. The expected message names
    // the size, so the picture must be refused on account of its header, not for its missing data.
    put(huge, picture_header({900'000, 900'000}));
    const PrintOptions whole_tiles{.pattern_clip_edges = false};
    // The entries of a braced list are evaluated in order, and each is expected to cause one
    // warning. That is why the warnings can be compared with the cases by index.
    const struct {
        QImage image;
        QString line;
    } cases[] = {
        {doubled(FULL_SCALE, {}), u"The front artwork for the tumbler no longer exists."_s},
        {doubled(FULL_SCALE, text), u"Could not open the front artwork for the tumbler: "_s},
        {doubled(FULL_SCALE, huge),
         u"Could not open the front artwork for the tumbler: The image is too large (900000x900000 px)."_s},
        {pattern({}, u"/no/such.png"_s), u"The front artwork for the tumbler no longer exists."_s},
        {pattern({}, text), u"Could not open the front artwork for the tumbler: "_s},
        {pattern({}, invisible), u"The front artwork for the tumbler is completely transparent."_s},
        {pattern(whole_tiles, large), u"Could not create the pattern for the tumbler: No whole tile fits on it."_s},
    };
    ASSERT_EQ(warnings_.size(), std::ssize(cases));
    for (qsizetype i = 0; i < warnings_.size(); ++i) {
        EXPECT_TRUE(cases[i].image.isNull());
        EXPECT_TRUE(warnings_[i].startsWith(cases[i].line)) << qPrintable(warnings_[i]);
    }
    EXPECT_EQ(remaining_files(), QStringList());
}

TEST_F(DrinkwareArtwork, ReportsMissingMemory) {
    const QString front = picture(u"front.png"_s, {10, 10}, BLUE);
    // The canvas would have 2^60 pixels, more than can be allocated, while each side still fits
    // into an int.
    product_.canvas = {1 << 30, 1 << 30};
    EXPECT_TRUE(doubled(FULL_SCALE, front).isNull());
    // The huge gaps keep the number of tiles small. With tiles of 3 x 3 pixels and normal gaps,
    // computing hundreds of millions of positions per direction would come before the failure that
    // is tested here.
    EXPECT_TRUE(pattern({.pattern_horizontal_gap = 1e7, .pattern_vertical_gap = 1e7}, front).isNull());
    EXPECT_EQ(warnings_, QStringList({u"Could not create the artwork for the tumbler: There is not enough memory."_s,
                                      u"Could not create the pattern for the tumbler: There is not enough memory."_s}));
}

#ifdef Q_OS_UNIX
TEST_F(DrinkwareArtwork, LeavesNoFileOnFullDisk) {
    const QString front = picture(u"front.png"_s, {10, 10}, BLUE);
    // By default, this signal ends the process when a file exceeds the size limit. If it is
    // ignored, the write fails with an error, as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &before), 0);
    // Only the soft limit is lowered. A process without privileges couldn't raise the hard limit
    // again, so the old state could not be restored. The source picture was saved before, as the
    // limit applies to all files that the process writes.
    const rlimit small{1000, before.rlim_max};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    EXPECT_TRUE(doubled(FULL_SCALE, front).isNull());
    EXPECT_TRUE(pattern({}, front).isNull());
    // The limit is lifted before the results are checked, because a failed ASSERT leaves the test
    // at once and later tests in this process would inherit the limit.
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &before), 0);

    ASSERT_EQ(warnings_.size(), 2);
    EXPECT_EQ(warnings_[0],
              u"Could not create the artwork for the tumbler: The file could not be written. Is the disk full?"_s);
    EXPECT_EQ(warnings_[1],
              u"Could not create the pattern for the tumbler: The file could not be written. Is the disk full?"_s);
    // A partly written picture must be deleted, not left behind in the temporary folder.
    EXPECT_EQ(remaining_files(), QStringList());
}
#endif
