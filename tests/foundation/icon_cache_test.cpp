#include "foundation/icon_cache.h"
#include "foundation/icon_preload.h"

#include <QImage>
#include <QPainter>

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

/// Every icon that the program shows.
constexpr const char* ICONS_IN_USE[] = {
    "fa5b.amazon",
    "fa5s.archive",
    "fa5s.ban",
    "fa5s.broom",
    "fa5s.calendar-day",
    "fa5s.chart-bar",
    "fa5s.check",
    "fa5s.check-circle",
    "fa5s.check-square",
    "fa5s.chevron-down",
    "fa5s.chevron-right",
    "fa5s.chevron-up",
    "fa5s.clipboard-check",
    "fa5s.clipboard-list",
    "fa5s.clock",
    "fa5s.cloud-upload-alt",
    "fa5s.cog",
    "fa5s.compress-arrows-alt",
    "fa5s.copy",
    "fa5s.database",
    "fa5s.dollar-sign",
    "fa5s.download",
    "fa5s.dumpster-fire",
    "fa5s.edit",
    "fa5s.eraser",
    "fa5s.exclamation-circle",
    "fa5s.exclamation-triangle",
    "fa5s.expand-arrows-alt",
    "fa5s.eye",
    "fa5s.eye-slash",
    "fa5s.file-alt",
    "fa5s.file-download",
    "fa5s.file-excel",
    "fa5s.file-export",
    "fa5s.file-import",
    "fa5s.hdd",
    "fa5s.history",
    "fa5s.hourglass-half",
    "fa5s.image",
    "fa5s.info-circle",
    "fa5s.key",
    "fa5s.language",
    "fa5s.layer-group",
    "fa5s.link",
    "fa5s.list",
    "fa5s.lock",
    "fa5s.magic",
    "fa5s.minus",
    "fa5s.minus-square",
    "fa5s.money-bill-wave",
    "fa5s.palette",
    "fa5s.paper-plane",
    "fa5s.pause",
    "fa5s.pause-circle",
    "fa5s.pencil-alt",
    "fa5s.play",
    "fa5s.play-circle",
    "fa5s.plus",
    "fa5s.plus-circle",
    "fa5s.plus-square",
    "fa5s.power-off",
    "fa5s.question-circle",
    "fa5s.redo",
    "fa5s.save",
    "fa5s.search",
    "fa5s.shield-alt",
    "fa5s.spinner",
    "fa5s.square",
    "fa5s.step-forward",
    "fa5s.stop-circle",
    "fa5s.stream",
    "fa5s.sync",
    "fa5s.sync-alt",
    "fa5s.tachometer-alt",
    "fa5s.th-large",
    "fa5s.times-circle",
    "fa5s.trash",
    "fa5s.trash-alt",
    "fa5s.trash-restore",
    "fa5s.undo",
    "fa5s.upload",
    "fa5s.user-circle",
    "fa6s.wand-magic-sparkles",
};

constexpr int FRAME = 6;

/// The icon painted into a frame, to see whether it stays inside its box.
QImage painted(const QIcon& icon, QSize box, double ratio, QIcon::Mode mode = QIcon::Normal) {
    QImage image((box + QSize(2 * FRAME, 2 * FRAME)) * ratio, QImage::Format_ARGB32);
    image.setDevicePixelRatio(ratio);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    icon.paint(&painter, QRect(QPoint(FRAME, FRAME), box), Qt::AlignCenter, mode);
    return image;
}

/// The smallest rectangle that holds everything drawn, in pixels of the image.
QRect ink(const QImage& image) {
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

TEST_F(Icons, EveryIconInUseIsDrawnInTheMiddleOfItsBox) {
    for (const char* name : ICONS_IN_USE) {
        for (const double scale_factor : {1.0, 3.0}) {
            const QIcon icon = get_cached_icon({QLatin1String(name), {}, scale_factor});
            for (const QSize box : {QSize(16, 16), QSize(24, 24), QSize(40, 17)}) {
                for (const double ratio : {1.0, 1.5, 2.0}) {
                    const QRect area = ink(painted(icon, box, ratio));
                    const QRectF allowed(QPointF(FRAME, FRAME) * ratio, QSizeF(box) * ratio);
                    ASSERT_FALSE(area.isEmpty()) << name;
                    EXPECT_TRUE(allowed.contains(area)) << name << " at " << ratio;
                    const QPointF off = QRectF(area).center() - allowed.center();
                    EXPECT_LE(std::max(std::abs(off.x()), std::abs(off.y())), 1) << name << " at " << ratio;
                }
            }
        }
    }
}

TEST_F(Icons, EachRequestIsBuiltOnce) {
    const IconRequest request{"fa5s.key", "#6366F1"};
    EXPECT_EQ(get_cached_icon("fa5s.key", "#6366F1").cacheKey(), get_cached_icon(request).cacheKey());
    EXPECT_EQ(get_cached_icon(request, {16, 16}).cacheKey(), get_cached_icon(request, {16, 16}).cacheKey());
    EXPECT_EQ(get_cached_icon(request, {18, 16}).size(), QSize(18, 16));

    const IconRequest others[] = {
        {"fa5s.key"}, {"fa5s.key", "#6366f1"}, {"fa5s.key", "#6366F1", 3}, {"fa5s.lock", "#6366F1"}};
    for (const IconRequest& other : others)
        EXPECT_NE(get_cached_icon(other).cacheKey(), get_cached_icon(request).cacheKey());
}

TEST_F(Icons, WhatTheFontDoesNotKnowIsAnError) {
    for (const char* name : {"fa5s.no-such-icon", "fa5b.check", "fa5s.amazon", "fa4s.check", "check", "fa5s.", ""})
        EXPECT_THROW(get_cached_icon(QString(QLatin1String(name))), std::invalid_argument) << name;
    EXPECT_THROW(get_cached_icon("fa5s.check", "no colour"), std::invalid_argument);
}

TEST_F(Icons, TheColourIsTheOneAskedForAndPalerWhenDisabled) {
    const QIcon icon = get_cached_icon("fa5s.square", "#EF4444");
    const auto middle = [&icon](QIcon::Mode mode) {
        return icon.pixmap(QSize(16, 16), mode).toImage().pixelColor(8, 8);
    };
    EXPECT_EQ(middle(QIcon::Normal), QColor("#EF4444"));
    EXPECT_LT(middle(QIcon::Disabled).alpha(), 128);
}

TEST_F(Icons, ADenserScreenShowsMoreDetailInTheSameSize) {
    for (const IconRequest& request : {IconRequest{"fa5s.language"}, IconRequest{"fa5s.eye", {}, {}, 12}}) {
        const QIcon icon = get_cached_icon(request);
        const QPixmap dense = icon.pixmap(QSize(16, 16), 2.0);
        EXPECT_EQ(dense.deviceIndependentSize(), QSizeF(16, 16));
        EXPECT_EQ(ink(dense.toImage()), ink(painted(icon, {16, 16}, 2)).translated(-2 * FRAME, -2 * FRAME));
    }
}

TEST_F(Icons, TheFontKnowsWhatIsPreloaded) {
    register_preload_icons();
    EXPECT_NO_THROW(IconCache::initialize());
}
