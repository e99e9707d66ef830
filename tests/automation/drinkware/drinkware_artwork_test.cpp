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

const QColor NOTHING(0, 0, 0, 0);
const QColor SOFT_RED(200, 40, 20, 77);
const QColor BLUE(10, 20, 230);
constexpr PrintOptions WHOLE{.duplicate_scale = 100};

class DrinkwareArtwork : public testing::Test {
protected:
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

    QString text_file(const QString& name) {
        QFile file(artworks_.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write("no picture") > 0);
        return file.fileName();
    }

    QImage doubled(const PrintOptions& options, const QString& front, const QString& back = {}) {
        path_ = drinkware::double_artwork(product_, options, front, back, warn_);
        return QImage(path_);
    }

    QImage pattern(const PrintOptions& options, const QString& front) {
        path_ = drinkware::pattern_artwork(product_, options, front, warn_);
        return QImage(path_);
    }

    QStringList files_left() const { return QDir(temporary_.path()).entryList(QDir::Files); }

    QTemporaryDir artworks_;
    QTemporaryDir temporary_;
    drinkware::Product product_ = TUMBLER;
    QString path_;
    QStringList lines_;
    drinkware::Warn warn_ = [this](const QString& line) { lines_.append(line); };
};

}  // namespace

TEST_F(DrinkwareArtwork, ShowsTheFrontArtworkOnBothHalves) {
    const QString front = picture(u"front.png"_s, {10, 10}, SOFT_RED);
    const QImage image = doubled({.duplicate_scale = 30}, front);

    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_double_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.size(), QSize(3000, 1400));
    EXPECT_EQ(image.dotsPerMeterX(), 11811) << "300 dots per inch";
    EXPECT_EQ(image.dotsPerMeterY(), 11811);
    for (const int left : {540, 2040}) {
        EXPECT_EQ(image.pixelColor(left, 490), SOFT_RED) << "soft colours are copied as they are";
        EXPECT_EQ(image.pixelColor(left + 419, 909), SOFT_RED);
        EXPECT_EQ(image.pixelColor(left - 1, 490), NOTHING);
        EXPECT_EQ(image.pixelColor(left + 420, 909), NOTHING);
        EXPECT_EQ(image.pixelColor(left, 489), NOTHING);
        EXPECT_EQ(image.pixelColor(left, 910), NOTHING);
    }
    EXPECT_TRUE(lines_.isEmpty());
}

TEST_F(DrinkwareArtwork, PutsTheBackArtworkOnTheRightHalf) {
    const QString front = picture(u"front.png"_s, {10, 10}, SOFT_RED);
    const QString back = picture(u"back.png"_s, {30, 14}, BLUE);
    const QImage image = doubled(WHOLE, front, back);

    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_dual_double_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.pixelColor(50, 0), SOFT_RED);
    EXPECT_EQ(image.pixelColor(1500, 350), BLUE) << "fitted on its own";
    EXPECT_EQ(image.pixelColor(1500, 349), NOTHING);
}

TEST_F(DrinkwareArtwork, FallsBackToTheFrontArtwork) {
    const QString front = picture(u"front.png"_s, {10, 10}, SOFT_RED);
    EXPECT_EQ(doubled(WHOLE, front, u"/no/such.png"_s).pixelColor(1550, 0), SOFT_RED);
    EXPECT_TRUE(lines_.isEmpty());

    EXPECT_EQ(doubled(WHOLE, front, text_file(u"back.png"_s)).pixelColor(1550, 0), SOFT_RED);
    ASSERT_EQ(lines_.size(), 1);
    EXPECT_TRUE(lines_[0].startsWith(
        u"Could not open the back artwork for the tumbler, so it gets the front artwork twice: "_s));
}

TEST_F(DrinkwareArtwork, CoversTheCanvasWithTheVisiblePart) {
    QImage artwork(400, 300, QImage::Format_RGBA8888);
    artwork.fill(Qt::transparent);
    for (int y = 100; y < 200; ++y)
        for (int x = 50; x < 250; ++x) artwork.setPixelColor(x, y, SOFT_RED);
    const QString front = saved(u"front.png"_s, artwork);

    // Tiles of 200 x 100 in steps of 300 x 100: the first whole one of the grid lies at (50, 0).
    const PrintOptions options{.pattern_scale_percent = 100,
                               .pattern_horizontal_gap = 0.5,
                               .pattern_vertical_gap = 0,
                               .pattern_clip_edges = false};
    const QImage image = pattern(options, front);
    EXPECT_TRUE(QFileInfo(path_).fileName().startsWith(u"tumbler_pattern_"_s)) << qPrintable(path_);
    EXPECT_EQ(image.size(), QSize(3000, 1400));
    EXPECT_EQ(image.dotsPerMeterX(), 11811);
    EXPECT_EQ(image.pixelColor(49, 0), NOTHING);
    EXPECT_EQ(image.pixelColor(50, 0), SOFT_RED);
    EXPECT_EQ(image.pixelColor(249, 99), SOFT_RED);
    EXPECT_EQ(image.pixelColor(250, 99), NOTHING);
    EXPECT_EQ(image.pixelColor(199, 100), NOTHING) << "the next row is shifted by half a step";
    EXPECT_EQ(image.pixelColor(200, 100), SOFT_RED);

    // Without options: tiles of 60 x 30 in steps of 72 x 36, cut by the edges.
    const QImage standard = pattern({}, front);
    EXPECT_EQ(standard.pixelColor(0, 0), SOFT_RED);
    EXPECT_EQ(standard.pixelColor(2999, 1399), SOFT_RED);
    EXPECT_TRUE(lines_.isEmpty());
}

TEST_F(DrinkwareArtwork, ShowsTheColoursThatTheProfilesMean) {
    product_.canvas = {60, 20};
    const QColor red(230, 40, 60, 77);
    const auto dot = [this](const QString& name, QColor stored, const QColorSpace& space) {
        QImage image(1, 1, QImage::Format_RGBA8888);
        image.fill(stored);
        image.setColorSpace(space);
        return saved(name, image);
    };
    // Interlacing a single pixel changes the header only. Some programs also add a gamma value: that is no profile.
    const auto interlaced = [](const QString& path) {
        const QByteArray header = picture_header({1, 1}, true).chopped(8);
        const QByteArray gamma = QByteArray::fromHex("0000000467414d410000b18f0bfc6105");
        put(path + u"2"_s, header + gamma + contents(path).sliced(header.size()));
        return path + u"2"_s;
    };
    const QString plain = dot(u"plain.png"_s, red, {});
    const QString srgb = dot(u"srgb.png"_s, red, QColorSpace::SRgb);
    const QString display = dot(u"display_p3.png"_s, {211, 61, 67, 77}, QColorSpace::DisplayP3);
    const QString adobe = dot(u"adobe_rgb.png"_s, {198, 44, 62, 77}, QColorSpace::AdobeRgb);
    for (const auto& [front, back] : {std::pair(plain, display), {srgb, plain}, {display, adobe}, {adobe, srgb}}) {
        const QImage image = doubled(WHOLE, front, interlaced(back));
        EXPECT_EQ(image.pixelColor(15, 10), red) << qPrintable(front);
        EXPECT_EQ(image.pixelColor(45, 10), red) << qPrintable(back) << ", interlaced";
        EXPECT_EQ(pattern({}, front).pixelColor(0, 0), red) << qPrintable(front);
    }
    EXPECT_TRUE(lines_.isEmpty());
}

TEST_F(DrinkwareArtwork, SaysWhyThereIsNoPicture) {
    const QString large = picture(u"large.png"_s, {100, 4700}, BLUE);
    const QString invisible = picture(u"invisible.png"_s, {5, 5}, QColor(255, 0, 0, 0));
    const QString text = text_file(u"text.png"_s);
    const QString huge = artworks_.filePath(u"huge.png"_s);
    put(huge, picture_header({900'000, 900'000}));
    const PrintOptions whole_tiles{.pattern_clip_edges = false};
    const struct {
        QImage image;
        QString line;
    } cases[] = {
        {doubled(WHOLE, {}), u"The front artwork for the tumbler is no longer there."_s},
        {doubled(WHOLE, text), u"Could not open the front artwork for the tumbler: "_s},
        {doubled(WHOLE, huge),
         u"Could not open the front artwork for the tumbler: The picture is too large (900000x900000 px)."_s},
        {pattern({}, u"/no/such.png"_s), u"The front artwork for the tumbler is no longer there."_s},
        {pattern({}, text), u"Could not open the front artwork for the tumbler: "_s},
        {pattern({}, invisible), u"The front artwork for the tumbler is all transparent."_s},
        {pattern(whole_tiles, large), u"Could not make the pattern for the tumbler: No whole tile fits on it."_s},
    };
    ASSERT_EQ(lines_.size(), std::ssize(cases));
    for (qsizetype i = 0; i < lines_.size(); ++i) {
        EXPECT_TRUE(cases[i].image.isNull());
        EXPECT_TRUE(lines_[i].startsWith(cases[i].line)) << qPrintable(lines_[i]);
    }
    EXPECT_EQ(files_left(), QStringList());
}

TEST_F(DrinkwareArtwork, MemoryThatRunsOutIsAnError) {
    const QString front = picture(u"front.png"_s, {10, 10}, BLUE);
    product_.canvas = {1 << 30, 1 << 30};
    EXPECT_TRUE(doubled(WHOLE, front).isNull());
    EXPECT_EQ(lines_, QStringList{u"Could not make the artwork for the tumbler: There is not enough memory."_s});
}

#ifdef Q_OS_UNIX
TEST_F(DrinkwareArtwork, AFullDiskLeavesNoFile) {
    const QString front = picture(u"front.png"_s, {10, 10}, BLUE);
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &before), 0);
    const rlimit small{1000, before.rlim_max};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    EXPECT_TRUE(doubled(WHOLE, front).isNull());
    EXPECT_TRUE(pattern({}, front).isNull());
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &before), 0);

    ASSERT_EQ(lines_.size(), 2);
    EXPECT_EQ(lines_[0],
              u"Could not make the artwork for the tumbler: The file could not be written. Is the disk full?"_s);
    EXPECT_EQ(lines_[1],
              u"Could not make the pattern for the tumbler: The file could not be written. Is the disk full?"_s);
    EXPECT_EQ(files_left(), QStringList());
}
#endif
