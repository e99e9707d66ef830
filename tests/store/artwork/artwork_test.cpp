/*
 * Writes pictures, damaged files and special files into one folder and checks how the artwork
 * functions judge, decode and scale them. inspect() gives a verdict without decoding, decode() and
 * read_details() also read the pixels, and thumbnail() returns the small picture, which is cached
 * in a subfolder beside the artwork. Several tests run the same file through more than one of
 * these functions, because their verdicts and messages must agree. The sizes expected for
 * thumbnails fit a box 126 wide and 150 high at pixel ratio 1.
 */
#include "store/artwork/artwork.h"
#include "foundation/user_folders.h"
#include "support/disk.h"
#include "support/picture_header.h"

#include <gtest/gtest.h>

#include <QColorSpace>
#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>

#ifdef Q_OS_UNIX
#include <sys/stat.h>
#endif

using namespace Qt::StringLiterals;

namespace {

class Artwork : public testing::Test {
protected:
    Artwork() { QDir().mkpath(folder_); }

    // Uses one bit per pixel, so that 4500x5400 takes about 3 MB of memory instead of 97 MB with
    // 32 bits. The format is passed explicitly and doesn't depend on the extension in the name. An
    // existing file of that name is replaced.
    QString png(const QString& name, QSize size) {
        QImage image(size, QImage::Format_Mono);
        image.fill(0);
        image.save(folder_ + name, "PNG");
        return folder_ + name;
    }
    QString file(const QString& name, qint64 size) {
        QFile file(folder_ + name);
        file.open(QIODevice::WriteOnly);
        file.resize(size);
        return folder_ + name;
    }

    const QString folder_ = user_folders::home() + u"/art/"_s;
};

}  // namespace

TEST_F(Artwork, ExplainsWhyFileIsRejected) {
    using artwork::Verdict;
    QDir().mkpath(folder_ + u"folder.png"_s);
    // Equals 26,214,400 bytes. A file of exactly this size passes the size check and fails only
    // when it's read, while one byte more is refused, although the message rounds to 25.00 MB.
    constexpr qint64 LIMIT = 25 * 1024 * 1024;
    const std::tuple<QString, Verdict, QString> cases[] = {
        {{}, Verdict::Rejected, u"No image detected. Please choose a PNG file."_s},
        {folder_ + u"folder.png"_s, Verdict::Rejected, u"The selected file could not be found."_s},
        {file(u"a.png.txt"_s, 10), Verdict::Rejected, u"Error: Only PNG files are accepted."_s},
        {file(u".png"_s, 10), Verdict::Rejected, u"Error: Only PNG files are accepted."_s},
        {file(u"limit.png"_s, LIMIT), Verdict::Rejected, u"Error: Could not read the PNG file."_s},
        {file(u"big.png"_s, LIMIT + 1), Verdict::Rejected, u"Error: File size (25.00 MB) exceeds 25 MB."_s},
        {png(u"small.PNG"_s, {4499, 5400}), Verdict::TooSmall,
         u"PNG loaded but dimensions are below 4500x5400 px (current: 4499x5400 px)."_s},
        {png(u"good.png"_s, {4500, 5400}), Verdict::Good, u"PNG loaded successfully (4500x5400 px, 0."_s},
    };
    for (const auto& [path, verdict, message] : cases) {
        for (const artwork::Inspection& result : {artwork::inspect(path), artwork::decode(path).inspection}) {
            EXPECT_EQ(result.verdict, verdict) << path.toStdString();
            // Only the beginning is compared, because the message for good.png goes on with the
            // file size.
            EXPECT_TRUE(result.message.startsWith(message)) << result.message.toStdString();
            const bool may_become_readable = message.contains(u"Could not read"_s);
            // A rejected file loses its path, except when it couldn't be read: its content may
            // still change, so the path is kept.
            EXPECT_EQ(result.path.isEmpty(), verdict == Verdict::Rejected && !may_become_readable);
        }
    }
}

TEST_F(Artwork, RejectsTooLargePictureBeforeDecoding) {
    const QString path = folder_ + u"a.png"_s;
    // 20,000 x 15,000 is exactly 300 million pixels and passes; one more row makes 300,020,000.
    // The product 900,000 x 900,000 is 810 billion, which doesn't fit in 32 bits. Interlaced
    // pictures have the lower limit, so 10,000 x 10,000 passes and one more row doesn't.
    const struct {
        QSize size;
        bool is_interlaced;
        QString message;
    } cases[] = {
        {{20'000, 15'000}, false, {}},
        {{20'000, 15'001},
         false,
         u"Error: The image is too large (20000x15001 px). The limit is 300 million pixels."_s},
        {{900'000, 900'000},
         false,
         u"Error: The image is too large (900000x900000 px). The limit is 300 million pixels."_s},
        {{10'000, 10'000}, true, {}},
        {{10'000, 10'001},
         true,
         u"Error: The image is too large (10000x10001 px). The limit is 100 million pixels, "
         "or 300 million for a PNG without interlacing."_s},
    };
    for (const auto& [size, is_interlaced, message] : cases) {
        put(path, picture_header(size, is_interlaced));
        const artwork::Inspection inspection = artwork::inspect(path);
        // A null message marks a size that must be accepted. These cases stop here and never reach
        // decode().
        if (message.isNull()) {
            EXPECT_EQ(inspection.verdict, artwork::Verdict::Good) << inspection.message.toStdString();
            continue;
        }
        for (const artwork::Inspection& inspected :
             {inspection, artwork::decode(path).inspection, artwork::read_details(path).inspection}) {
            EXPECT_EQ(inspected.verdict, artwork::Verdict::Rejected);
            EXPECT_EQ(inspected.message, message);
        }
    }
}

TEST_F(Artwork, RejectsOtherFormatsWithPngExtension) {
    QImage picture(450, 540, QImage::Format_RGB32);
    picture.fill(Qt::red);
    const QString path = folder_ + u"photo.png"_s;
    // Both rounds write to the same path. The format argument of save() overrides the extension,
    // and the BMP of the last round stays for the check after the loop.
    for (const char* const kind : {"JPG", "BMP"}) {
        ASSERT_TRUE(picture.save(path, kind));
        const artwork::Details details = artwork::read_details(path);
        EXPECT_TRUE(details.thumbnail.isNull());
        for (const artwork::Inspection& inspected :
             {artwork::inspect(path), artwork::decode(path).inspection, details.inspection}) {
            EXPECT_EQ(inspected.verdict, artwork::Verdict::Rejected);
            EXPECT_TRUE(inspected.message.endsWith(u" file with the extension .png. Please save the image as a PNG."_s))
                << inspected.message.toStdString();
        }
    }
    EXPECT_TRUE(artwork::inspect(path).message.startsWith(u"Error: This is a BMP file"_s));
}

#ifdef Q_OS_UNIX
/// Opening a pipe blocks until another program writes to it, and reading a terminal or /dev/zero never ends.
TEST_F(Artwork, OpensOnlyRegularFiles) {
    const QString pipe = folder_ + u"pipe.png"_s;
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe).constData(), 0600), 0);
    const auto link = [this](const QString& target, const QString& name) {
        EXPECT_TRUE(QFile::link(target, folder_ + name));
        return folder_ + name;
    };
    // The links end in .png but lead to something that isn't a regular file, so the extension
    // alone must not admit them. /dev/zero and the folder get the same message although they lack
    // the extension: the kind of file is checked first.
    const QString special_files[] = {u"/dev/ptmx"_s,
                                     u"/dev/zero"_s,
                                     pipe,
                                     link(u"/dev/ptmx"_s, u"terminal.png"_s),
                                     link(u"/dev/zero"_s, u"endless.png"_s),
                                     link(pipe, u"to the pipe.png"_s),
                                     folder_};
    for (const QString& path : special_files) {
        SCOPED_TRACE(path.toStdString());
        EXPECT_EQ(artwork::file_fingerprint(path), 0U);
        EXPECT_FALSE(artwork::is_truncated(path));
        EXPECT_TRUE(artwork::thumbnail(path).isNull());
        for (const artwork::Inspection& inspected :
             {artwork::inspect(path), artwork::decode(path).inspection, artwork::read_details(path).inspection}) {
            EXPECT_EQ(inspected.verdict, artwork::Verdict::Rejected);
            EXPECT_EQ(inspected.message, u"The selected file could not be found."_s);
        }
    }
    // A link to a regular file is accepted. The width limits 600x300: 126 / 600 = 0.21, and 300 *
    // 0.21 = 63.
    const QString linked = link(png(u"a.png"_s, {600, 300}), u"linked.png"_s);
    EXPECT_EQ(artwork::read_details(linked).thumbnail.size(), QSize(126, 63));

    // Another program may have put a pipe in place of the thumbnail.
    QFile::remove(artwork::thumbnail_file(linked));
    // mkfifo() fails if the path exists, so the cached thumbnail is removed first. thumbnail()
    // must then make the picture from the artwork instead of waiting at the pipe.
    ASSERT_EQ(mkfifo(QFile::encodeName(artwork::thumbnail_file(linked)).constData(), 0600), 0);
    EXPECT_EQ(artwork::thumbnail(linked).size(), QSize(126, 63));
}
#endif

/// Editing a design requires no artwork file, so an empty path isn't an error.
TEST_F(Artwork, PrintsNoWarningForEmptyPath) {
    // A lambda with a capture can't become a QtMessageHandler. A static variable needs no capture.
    static int warnings = 0;
    const QtMessageHandler previous_handler =
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { ++warnings; });
    EXPECT_EQ(artwork::file_fingerprint({}), 0U);
    EXPECT_FALSE(artwork::is_truncated({}));
    EXPECT_FALSE(artwork::read_details({}).exists);
    qInstallMessageHandler(previous_handler);
    EXPECT_EQ(warnings, 0);
}

TEST_F(Artwork, KeepsParentFoldersInPathsBecauseOfLinks) {
    const QString path = png(u"a.png"_s, {10, 10});
    // Only ./ and the double slash are removed. If a folder is a link, .. leads to the parent of
    // its target, so shortening art/../art could name another file.
    EXPECT_EQ(artwork::inspect(folder_ + u"./..//art/a.png"_s).path,
              QDir::toNativeSeparators(folder_ + u"../art/a.png"_s));
    EXPECT_EQ(artwork::inspect(path).path, QDir::toNativeSeparators(path));
}

TEST_F(Artwork, UpdatesThumbnailWhenArtworkChanges) {
    const QString path = png(u"a.png"_s, {600, 300});
    EXPECT_EQ(artwork::decode(path).thumbnail.size(), QSize(126, 63));
    const QString cache = artwork::thumbnail_file(path);
    EXPECT_EQ(cache, folder_ + u"thumbnails/thumb_v2_a.png"_s);
    // The thumbnail gets the modification time of its artwork, which ties it to that version of
    // the file.
    EXPECT_EQ(QFileInfo(cache).lastModified(), QFileInfo(path).lastModified());

    // Replace the picture with one that has an older modification time. The thumbnail must be updated nevertheless.
    png(u"a.png"_s, {300, 600});
    QFile replaced(path);
    ASSERT_TRUE(replaced.open(QIODevice::ReadWrite));
    // With an older date, a mere test for a thumbnail newer than its artwork would keep the wrong
    // picture. The new one is 75x150, since 150 / 600 = 0.25 and 300 * 0.25 = 75.
    replaced.setFileTime(QDateTime::currentDateTime().addDays(-9), QFileDevice::FileModificationTime);
    replaced.close();
    EXPECT_EQ(artwork::thumbnail(path).size(), QSize(75, 150));

    QFile damaged(cache);
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly));
    // One byte isn't a readable picture, so thumbnail() has to go back to the artwork.
    damaged.write("x");
    damaged.setFileTime(QFileInfo(path).lastModified(), QFileDevice::FileModificationTime);
    damaged.close();
    EXPECT_EQ(artwork::thumbnail(path).size(), QSize(75, 150));
}

TEST_F(Artwork, CreatesThumbnailInReadOnlyFolder) {
    file(u"thumbnails"_s, 1);  // a plain file where the folder should be
    const QString path = png(u"a.png"_s, {600, 300});
    EXPECT_EQ(artwork::decode(path).inspection.verdict, artwork::Verdict::TooSmall);
    EXPECT_FALSE(artwork::thumbnail(path).isNull());
    EXPECT_TRUE(artwork::thumbnail(folder_ + u"missing.png"_s).isNull());
}

TEST_F(Artwork, ScalesLargePicturesLikeSmallOnes) {
    // The pixels near the left edge have colors, but are fully transparent. Farther right, the opacity increases
    // gradually until the pixels are opaque.
    QImage source(1100, 1300, QImage::Format_RGBA8888);
    // The opacity is 0 up to x = 200, 100 at x = 300 and full from x = 455. Red grows with x and
    // green with y, so a mirrored thumbnail fails the comparison.
    for (int y = 0; y < source.height(); ++y)
        for (int x = 0; x < source.width(); ++x)
            source.setPixelColor(x, y, QColor(x / 5, y / 6, 90, std::clamp(x - 200, 0, 255)));
    // Color tolerance for dithered images, in which a single dot can noticeably change a scaled pixel.
    constexpr int DITHERED = 40;
    const std::pair<QImage::Format, int> tolerances[] = {
        {QImage::Format_RGBA8888, 6},   {QImage::Format_RGBA64, 6},      {QImage::Format_RGB888, 6},
        {QImage::Format_Grayscale8, 6}, {QImage::Format_Mono, DITHERED}, {QImage::Format_Indexed8, DITHERED}};
    for (const auto& [format, tolerance] : tolerances) {
        const QImage picture = source.convertToFormat(format);
        ASSERT_TRUE(picture.save(folder_ + u"a.png"_s));
        const QImage thumbnail = artwork::decode(folder_ + u"a.png"_s).thumbnail;
        // The reference is Qt's own smooth scaling of the whole picture. Converting to RGBA first
        // lets palette and monochrome pictures blend into colors outside their palette.
        const QImage expected = picture.convertToFormat(QImage::Format_RGBA8888)
                                    .scaled(artwork::THUMBNAIL_SIZE, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        ASSERT_EQ(thumbnail.size(), expected.size()) << format;
        for (int y = 0; y < thumbnail.height(); ++y)
            for (int x = 0; x < thumbnail.width(); ++x) {
                const QColor color = thumbnail.pixelColor(x, y);
                const QColor expected_color = expected.pixelColor(x, y);
                ASSERT_NEAR(color.alpha(), expected_color.alpha(), tolerance) << format << ' ' << x << ' ' << y;
                if (expected_color.alpha() < 64) continue;  // colors of nearly transparent pixels are imprecise
                ASSERT_NEAR(color.red(), expected_color.red(), tolerance) << format << ' ' << x << ' ' << y;
                ASSERT_NEAR(color.green(), expected_color.green(), tolerance) << format << ' ' << x << ' ' << y;
            }
    }
}

TEST_F(Artwork, AppliesColorProfileToThumbnail) {
    for (const QSize size : {QSize(1100, 1300), QSize(110, 130)}) {
        QImage picture(size, QImage::Format_RGB888);
        picture.fill(QColor(211, 61, 67));
        picture.setColorSpace(QColorSpace::DisplayP3);
        ASSERT_TRUE(picture.save(folder_ + u"a.png"_s));
        // The stored values are Display P3. In sRGB they're about 230, 40, 60, so a thumbnail that
        // ignored the profile would still show 211.
        EXPECT_EQ(artwork::decode(folder_ + u"a.png"_s).thumbnail.pixelColor(60, 60), QColor(230, 40, 60))
            << size.width();
    }
}

TEST_F(Artwork, KeepsColorsOfPaletteInThumbnail) {
    QImage picture(900, 1000, QImage::Format_Indexed8);
    picture.setColorTable({qRgb(230, 40, 60), qRgba(0, 0, 0, 0)});
    picture.fill(0);
    for (int y = 0; y < 1000; ++y)  // scaling blends these dots into more colors than a palette can contain
        for (int x = 500; x < 900; ++x) picture.setPixel(x, y, static_cast<uint>(x * y / 700 % 2));
    ASSERT_TRUE(picture.save(folder_ + u"a.png"_s));
    // The scale is 126 / 900 = 0.14, so x = 30 comes from about column 214, well inside the plain
    // area left of column 500.
    EXPECT_EQ(artwork::decode(folder_ + u"a.png"_s).thumbnail.pixelColor(30, 60), QColor(230, 40, 60));
}

TEST_F(Artwork, ReadsInterlacedPictures) {
    QFile interlaced(folder_ + u"a.png"_s);  // 8 x 8, the left half black, the right one white
    ASSERT_TRUE(interlaced.open(QIODevice::WriteOnly));
    interlaced.write(
        QByteArray::fromBase64("iVBORw0KGgoAAAANSUhEUgAAAAgAAAAICAAAAAGWY9HBAAAAFUlEQVR42mNgYPiPhBj+4yVAFF4GAHIV"
                               "H+HrF68xAAAAAElFTkSuQmCC"));
    interlaced.close();
    const QImage thumbnail = artwork::decode(interlaced.fileName()).thumbnail;
    // Small pictures are enlarged: 8 pixels become 126. The border is at x = 63, and the samples
    // at 10 and 115 stay clear of the blended pixels around it.
    ASSERT_EQ(thumbnail.size(), QSize(126, 126));
    EXPECT_EQ(thumbnail.pixelColor(10, 60), QColor(Qt::black));
    EXPECT_EQ(thumbnail.pixelColor(115, 60), QColor(Qt::white));
}

TEST_F(Artwork, RejectsTruncatedFile) {
    // A PNG ends with a 12-byte chunk that carries no picture data. Cutting 8 bytes damages only
    // that, while cutting 2000 reaches into the data before it.
    for (const qint64 missing : {8, 2000}) {
        const QString path = png(u"a.png"_s, {4500, 5400});
        ASSERT_TRUE(QFile::resize(path, QFileInfo(path).size() - missing));
        ASSERT_EQ(artwork::inspect(path).verdict, artwork::Verdict::Good);  // inspect() reads only the intact header
        EXPECT_TRUE(artwork::is_truncated(path));
        const artwork::Details details = artwork::read_details(path);
        EXPECT_TRUE(details.exists);
        EXPECT_TRUE(details.thumbnail.isNull());
        for (const artwork::Inspection& inspection : {details.inspection, artwork::decode(path).inspection}) {
            EXPECT_EQ(inspection.verdict, artwork::Verdict::Rejected);
            EXPECT_EQ(inspection.message, u"Error: Could not read the PNG file."_s);
            EXPECT_EQ(inspection.path, QDir::toNativeSeparators(path));
        }
        // A thumbnail of a damaged picture must not get into the cache, where later calls would
        // find it.
        EXPECT_FALSE(QFile::exists(artwork::thumbnail_file(path)));
    }
    EXPECT_FALSE(artwork::read_details(folder_ + u"missing.png"_s).exists);

    QFile whole(png(u"a.png"_s, {4500, 5400}));
    EXPECT_FALSE(artwork::is_truncated(whole.fileName()));
    // Bytes after the end of the picture must not count as truncation, so a look at the last bytes
    // of the file isn't enough.
    ASSERT_TRUE(whole.open(QIODevice::Append));
    whole.write("more than the picture");
    whole.close();
    EXPECT_FALSE(artwork::is_truncated(whole.fileName()));
}

TEST_F(Artwork, CreatesThumbnailForPixelRatioOfScreen) {
    const QString path = png(u"a.png"_s, {4500, 5400});
    // The last round returns to 1.0 to show that a cached thumbnail is also replaced when it's
    // larger than needed. 5400 pixels shrink to 150 or 300, and 4500 to 125 or 250.
    for (const auto& [ratio, size] :
         {std::pair(1.0, QSize(125, 150)), {2.0, QSize(250, 300)}, {1.0, QSize(125, 150)}}) {
        const QImage thumbnail = artwork::read_details(path, ratio).thumbnail;
        EXPECT_EQ(thumbnail.size(), size);
        EXPECT_EQ(thumbnail.devicePixelRatio(), ratio);
        EXPECT_EQ(QImage(artwork::thumbnail_file(path)).size(), size);
        EXPECT_EQ(artwork::thumbnail(path, ratio).devicePixelRatio(), ratio);  // loads the thumbnail from the cache
    }
}
