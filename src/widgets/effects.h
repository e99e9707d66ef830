#pragma once

#include <QGraphicsBlurEffect>

class QPainter;
class QWidget;

/// Puts the theme's soft shadow behind a widget, in place of any effect it had.
void apply_shadow(QWidget* widget, int blur_radius = 20, int x_offset = 0, int y_offset = 5);

/// Paints the theme's soft shadow of a rectangle: a small picture whose middle is stretched.
void paint_shadow(QPainter& painter, const QRect& rect, int blur_radius = 20);

/// A blur that ends at the widget's own edges and leaves its neighbours alone.
class FixedSizeBlurEffect : public QGraphicsBlurEffect {
    Q_OBJECT

public:
    using QGraphicsBlurEffect::QGraphicsBlurEffect;
    QRectF boundingRectFor(const QRectF& rect) const override { return rect; }
};
