#include "foundation/icon_cache.h"
#include "foundation/icon_preload.h"
#include "support/disk.h"

#include <QDirIterator>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>
#include <QSet>

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

/// Returns the names of all icons that appear in the program's source files.
QSet<QString> icons_in_use() {
    static const QRegularExpression name(QStringLiteral("\"(fa[56][bs]\\.[a-z-]+)\""));
    QSet<QString> names;
    for (QDirIterator files(QStringLiteral(SOURCES), {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
         files.hasNext();)
        for (const QRegularExpressionMatch& match : name.globalMatch(QString::fromUtf8(contents(files.next()))))
            names.insert(match.captured(1));
    return names;
}

constexpr int MARGIN = 6;

/// Paints an icon with a margin around its box, so that tests can detect whether it exceeds the box.
QImage painted(const QIcon& icon, QSize box, double ratio, QIcon::Mode mode = QIcon::Normal) {
    QImage image((box + QSize(2 * MARGIN, 2 * MARGIN)) * ratio, QImage::Format_ARGB32);
    image.setDevicePixelRatio(ratio);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    icon.paint(&painter, QRect(QPoint(MARGIN, MARGIN), box), Qt::AlignCenter, mode);
    return image;
}

/// Returns the smallest rectangle that contains all visible pixels of an image.
QRect painted_area(const QImage& image) {
    QRect area;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qAlpha(image.pixel(x, y)) > 0) area |= QRect(x, y, 1, 1);
    return area;
}

class Icons : public testing::Test {
protected:
    void SetUp() override { IconCache::initialize(); }
};

}  // namespace

TEST_F(Icons, DrawsEveryUsedIconCenteredInItsBox) {
    const QSet<QString> names = icons_in_use();
    ASSERT_FALSE(names.isEmpty());
    for (const QString& name : names) {
        SCOPED_TRACE(name.toStdString());
        for (const double scale_factor : {1.0, 3.0}) {
            const QIcon icon = get_cached_icon({name, {}, scale_factor});
            for (const QSize box : {QSize(16, 16), QSize(24, 24), QSize(40, 17)}) {
                for (const double ratio : {1.0, 1.5, 2.0}) {
                    const QRect area = painted_area(painted(icon, box, ratio));
                    const QRectF allowed(QPointF(MARGIN, MARGIN) * ratio, QSizeF(box) * ratio);
                    ASSERT_FALSE(area.isEmpty());
                    EXPECT_TRUE(allowed.contains(area)) << ratio;
                    const QPointF offset = QRectF(area).center() - allowed.center();
                    EXPECT_LE(std::max(std::abs(offset.x()), std::abs(offset.y())), 1) << ratio;
                }
            }
        }
    }
}

TEST_F(Icons, BuildsEachIconOnce) {
    const IconRequest request{"fa5s.key", "#6366F1"};
    EXPECT_EQ(get_cached_icon("fa5s.key", "#6366F1").cacheKey(), get_cached_icon(request).cacheKey());
    EXPECT_EQ(get_cached_icon(request, {16, 16}).cacheKey(), get_cached_icon(request, {16, 16}).cacheKey());
    EXPECT_EQ(get_cached_icon(request, {18, 16}).size(), QSize(18, 16));

    const IconRequest others[] = {
        {"fa5s.key"}, {"fa5s.key", "#6366f1"}, {"fa5s.key", "#6366F1", 3}, {"fa5s.lock", "#6366F1"}};
    for (const IconRequest& other : others)
        EXPECT_NE(get_cached_icon(other).cacheKey(), get_cached_icon(request).cacheKey());
}

TEST_F(Icons, ThrowsOnUnknownNameOrColor) {
    for (const char* name : {"fa5s.no-such-icon", "fa5b.check", "fa5s.amazon", "fa4s.check", "check", "fa5s.", ""})
        EXPECT_THROW(get_cached_icon(QString(QLatin1String(name))), std::invalid_argument) << name;
    EXPECT_THROW(get_cached_icon("fa5s.check", "no color"), std::invalid_argument);
}

TEST_F(Icons, UsesRequestedColorAndFadesDisabledIcons) {
    const QIcon icon = get_cached_icon("fa5s.square", "#EF4444");
    const auto middle = [&icon](QIcon::Mode mode) {
        return icon.pixmap(QSize(16, 16), mode).toImage().pixelColor(8, 8);
    };
    EXPECT_EQ(middle(QIcon::Normal), QColor("#EF4444"));
    EXPECT_LT(middle(QIcon::Disabled).alpha(), 128);
}

TEST_F(Icons, UsesFullResolutionOfHighDensityScreens) {
    for (const IconRequest& request : {IconRequest{"fa5s.language"}, IconRequest{"fa5s.eye", {}, {}, 12}}) {
        const QIcon icon = get_cached_icon(request);
        const QPixmap dense = icon.pixmap(QSize(16, 16), 2.0);
        EXPECT_EQ(dense.deviceIndependentSize(), QSizeF(16, 16));
        EXPECT_EQ(painted_area(dense.toImage()),
                  painted_area(painted(icon, {16, 16}, 2)).translated(-2 * MARGIN, -2 * MARGIN));
    }
}

TEST_F(Icons, FontContainsAllPreloadedIcons) {
    register_preload_icons();
    EXPECT_NO_THROW(IconCache::initialize());
}
