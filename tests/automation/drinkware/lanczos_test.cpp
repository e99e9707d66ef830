/*
 * These tests save generated pictures to a file, read them back as ArtworkPixels and resample them
 * with resample_lanczos(). They check that pixels survive unchanged at the same size, that
 * transparent areas don't tint their neighbors, and that fine details are averaged when a picture
 * shrinks. Damaged files must cause an exception instead of a partial picture.
 */
#include "automation/drinkware/lanczos.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

class Lanczos : public testing::Test {
protected:
    // The file name has no extension, so the format is passed for saving and must be recognized by
    // content when reading. Each call overwrites the same file.
    ArtworkPixels load(const QImage& image, const char* format = "png") {
        const QString path = folder_.filePath(u"artwork"_s);
        EXPECT_TRUE(image.save(path, format));
        return ArtworkPixels::read(path);
    }

    QImage resampled(const QImage& image, QSize size) { return resample_lanczos(load(image), image.rect(), size); }

    QTemporaryDir folder_;
};

/// Returns a picture with all degrees of transparency. Every pixel has a different color, even in the fully transparent
/// margin.
QImage colorful_picture() {
    QImage image(19, 17, QImage::Format_RGBA8888);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixelColor(
                x, y, QColor(x * 13, y * 14, (x * y) % 256, x < 3 || y < 2 ? 0 : (x * 37 + y * 11) % 255 + 1));
    return image;
}

}  // namespace

TEST_F(Lanczos, ReadsAllPictureFormats) {
    const QImage source = colorful_picture();
    const struct {
        const char* what;
        QImage image;
        const char* format;
    } cases[] = {
        {"soft edges", source, "png"},
        {"16 bits", source.convertToFormat(QImage::Format_RGBA64), "png"},
        {"no alpha", source.convertToFormat(QImage::Format_RGB888), "png"},
        {"grayscale", source.convertToFormat(QImage::Format_Grayscale8), "png"},
        {"black and white", source.convertToFormat(QImage::Format_Mono), "png"},
        {"palette with transparency", source.convertToFormat(QImage::Format_Indexed8), "png"},
        {"another format", source.convertToFormat(QImage::Format_RGB888), "bmp"},
    };
    for (const auto& c : cases) {
        const ArtworkPixels artwork = load(c.image, c.format);
        // At the same size, the Lanczos kernel is 1 at the pixel itself and 0 at its neighbors, so
        // the result can be compared exactly.
        const QImage same_size = resample_lanczos(artwork, c.image.rect(), c.image.size());
        QImage expected = c.image.convertToFormat(QImage::Format_RGBA8888);
        // Fully transparent pixels lose their color when resampled, so the expected picture has to
        // lose it, too.
        for (int y = 0; y < expected.height(); ++y)
            for (int x = 0; x < expected.width(); ++x)
                if (expected.pixelColor(x, y).alpha() == 0) expected.setPixelColor(x, y, QColor(0, 0, 0, 0));
        EXPECT_EQ(same_size, expected) << c.what;
    }
    // Without the transparent margin, 19 - 3 = 16 columns and 17 - 2 = 15 rows remain.
    EXPECT_EQ(load(source).visible_rect(), QRect(3, 2, 16, 15));
}

TEST_F(Lanczos, RefusesDamagedFiles) {
    // Called only for the file that it leaves in the folder.
    load(colorful_picture());
    QFile file(folder_.filePath(u"artwork"_s));
    // Half of the file still has a valid header but lacks pixel data. The 20 bytes below end
    // within the header, and the last attempt reads a folder.
    ASSERT_TRUE(file.resize(file.size() / 2));
    EXPECT_THROW(ArtworkPixels::read(file.fileName()), std::runtime_error);
    ASSERT_TRUE(file.resize(20));
    EXPECT_THROW(ArtworkPixels::read(file.fileName()), std::runtime_error);
    EXPECT_THROW(ArtworkPixels::read(folder_.path()), std::runtime_error);
}

TEST_F(Lanczos, KeepsColorsAtSoftAndHardEdges) {
    QImage image(60, 60, QImage::Format_RGBA8888);
    image.fill(QColor(0, 255, 0, 0));  // the color of transparent pixels must not affect the result
    // The picture has three vertical bands: opaque up to x = 29, half transparent up to 39 and
    // invisible green beyond. If the green leaked in, the checks at the edges would find more than
    // 100.
    for (int y = 0; y < 60; ++y)
        for (int x = 0; x < 40; ++x) image.setPixelColor(x, y, QColor(200, 100, 50, x < 30 ? 255 : 128));

    // One size shrinks the picture and the other enlarges it.
    for (const QSize size : {QSize(17, 23), QSize(240, 300)}) {
        const QImage result = resampled(image, size);
        ASSERT_EQ(result.size(), size);
        EXPECT_EQ(result.pixelColor(0, 0), QColor(200, 100, 50, 255));
        EXPECT_EQ(result.pixelColor(size.width() - 1, 0), QColor(0, 0, 0, 0));
        for (int x = 0; x < size.width(); ++x) {
            const QColor color = result.pixelColor(x, size.height() / 2);
            if (color.alpha() < 16) continue;  // colors of nearly transparent pixels are imprecise
            EXPECT_NEAR(color.red(), 200, 1) << x;
            EXPECT_NEAR(color.green(), 100, 1) << x;
            EXPECT_NEAR(color.blue(), 50, 1) << x;
        }
    }
}

TEST_F(Lanczos, AveragesDetailsTooFineToShow) {
    QImage stripes(400, 400, QImage::Format_RGBA8888);
    // Despite its name, this is a checkerboard of single pixels. Each pixel of the result covers
    // about 4.4 x 3.1 of them, so it should be close to the mean of 0 and 255. Picking single
    // source pixels would give pure black or white instead.
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x) stripes.setPixelColor(x, y, (x + y) % 2 ? Qt::white : Qt::black);
    const QImage result = resampled(stripes, {90, 130});
    // The border is left out because the filter lacks neighbors on one side there.
    for (int y = 3; y < 127; ++y)
        for (int x = 3; x < 87; ++x) ASSERT_NEAR(result.pixelColor(x, y).red(), 128, 3) << x << ' ' << y;
}
