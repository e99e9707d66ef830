#pragma once

#include <QGraphicsBlurEffect>

class QPainter;
class QWidget;

/// Adds a shadow in the theme's color to a widget, replacing any other effect.
void apply_shadow(QWidget* widget, int blur_radius = 20, int x_offset = 0, int y_offset = 5);

/// Paints a rectangle's shadow in the theme's color by stretching a small cached image.
void paint_shadow(QPainter& painter, const QRect& rect, int blur_radius = 20);

/// Blur effect that ends at the widget's edges and doesn't touch neighboring widgets.
class FixedSizeBlurEffect : public QGraphicsBlurEffect {
    Q_OBJECT

public:
    using QGraphicsBlurEffect::QGraphicsBlurEffect;
    QRectF boundingRectFor(const QRectF& rect) const override { return rect; }
};
