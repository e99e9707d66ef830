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

/// The soft edge of a shadow around a single point.
QPixmap draw_shadow(int blur) {
    const int side = 4 * blur + 1;
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    const auto coverage = [blur, side](int position) {
        // A step blurred by a bell curve: half at the rectangle's edge, nothing one blur radius outside.
        const double distance = std::min(position, side - 1 - position) - blur;
        return 0.5 * (1 + std::erf(distance / (blur / 2.0)));
    };
    const int full = qAlpha(AppConfig::SHADOW_COLOR);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            image.setPixel(x, y, qRgba(0, 0, 0, static_cast<int>(full * coverage(x) * coverage(y))));
    return QPixmap::fromImage(image);
}

/// The shadow of a widget that fills its rectangle. To find the shape by itself, Qt's own drawing goes through all
/// widgets of the window, each time, which took longer than a frame with a long list on another page.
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
