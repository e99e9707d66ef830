#include "widgets/effects.h"

#include "foundation/app_config.h"

#include <qdrawutil.h>
#include <QGraphicsDropShadowEffect>
#include <QPainter>
#include <QPixmapCache>
#include <QWidget>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Draws the shadow of the smallest possible rectangle. For larger rectangles, paint_shadow() stretches the middle of
/// the image.
QPixmap draw_shadow(int blur) {
    const int side = 4 * blur + 1;
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    const auto coverage = [blur, side](int position) {
        // Gaussian blur of the rectangle's edge: half the opacity at the edge, zero at one blur radius outside.
        const double distance = std::min(position, side - 1 - position) - blur;
        return 0.5 * (1 + std::erf(distance / (blur / 2.0)));
    };
    const int full = qAlpha(AppConfig::SHADOW_COLOR);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            image.setPixel(x, y, qRgba(0, 0, 0, static_cast<int>(full * coverage(x) * coverage(y))));
    return QPixmap::fromImage(image);
}

/// Shadow of a rectangular widget. To determine the widget's shape, Qt's own effect would visit all widgets of the
/// window on each paint. With a long list, even on a hidden page, that is too slow for smooth scrolling.
class FilledShadowEffect : public QGraphicsDropShadowEffect {
protected:
    void draw(QPainter* painter) override {
        paint_shadow(*painter, sourceBoundingRect().translated(offset()).toRect(), static_cast<int>(blurRadius()));
        drawSource(painter);
    }
};

}  // namespace

void apply_shadow(QWidget* widget, int blur_radius, int x_offset, int y_offset) {
    auto* shadow = new FilledShadowEffect;
    shadow->setBlurRadius(blur_radius);
    shadow->setColor(QColor::fromRgba(AppConfig::SHADOW_COLOR));
    shadow->setOffset(x_offset, y_offset);
    widget->setGraphicsEffect(shadow);
}

void paint_shadow(QPainter& painter, const QRect& rect, int blur_radius) {
    const QString key = u"shadow %1"_s.arg(blur_radius);
    QPixmap picture;
    if (!QPixmapCache::find(key, &picture)) {
        picture = draw_shadow(blur_radius);
        QPixmapCache::insert(key, picture);
    }
    const int edge = 2 * blur_radius;
    qDrawBorderPixmap(&painter, rect.adjusted(-blur_radius, -blur_radius, blur_radius, blur_radius),
                      QMargins(edge, edge, edge, edge), picture);
}
