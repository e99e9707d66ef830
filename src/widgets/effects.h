#pragma once

#include <QGraphicsBlurEffect>

class QWidget;

/// Puts the theme's soft shadow behind a widget, in place of any effect it had.
void apply_shadow(QWidget* widget, int blur_radius = 20, int x_offset = 0, int y_offset = 5);

/// A blur that ends at the widget's own edges and leaves its neighbours alone.
class FixedSizeBlurEffect : public QGraphicsBlurEffect {
    Q_OBJECT

public:
    using QGraphicsBlurEffect::QGraphicsBlurEffect;
    QRectF boundingRectFor(const QRectF& rect) const override { return rect; }
};
