#include "widgets/effects.h"

#include "foundation/app_config.h"

#include <QGraphicsDropShadowEffect>
#include <QWidget>

void apply_shadow(QWidget* widget, int blur_radius, int x_offset, int y_offset) {
    auto* shadow = new QGraphicsDropShadowEffect;
    shadow->setBlurRadius(blur_radius);
    shadow->setColor(QColor::fromRgba(AppConfig::SHADOW_COLOR));
    shadow->setOffset(x_offset, y_offset);
    widget->setGraphicsEffect(shadow);
}
