/*
 * Paints a horizontal opacity bar and turns mouse positions on it into values from 0 to 1. alpha_
 * holds the value and slider_x_ the matching position of the handle. The setter and the mouse
 * handler change both together, and a resize derives the position from the value again. Only mouse
 * input emits alphaChanged(), so the receiver can pass a value back through set_alpha() without
 * causing a loop.
 */
#include "widgets/color/alpha_slider.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <cmath>

namespace {

constexpr double MIN_STEP = 0.001;

QPixmap create_checkerboard() {
    QPixmap tile(16, 16);
    tile.fill(Qt::darkGray);
    QPainter painter(&tile);
    painter.fillRect(0, 0, 8, 8, Qt::lightGray);
    painter.fillRect(8, 8, 8, 8, Qt::lightGray);
    return tile;
}

QColor with_alpha(QColor color, int alpha) {
    color.setAlpha(alpha);
    return color;
}

}  // namespace

AlphaSlider::AlphaSlider(QWidget* parent) : QWidget(parent), checkerboard_pixmap_(create_checkerboard()) {
    setFixedHeight(25);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void AlphaSlider::set_color(const QColor& color) {
    // rgb() leaves out the opacity, so a color that differs only in its alpha doesn't cause a
    // repaint.
    if (color.rgb() == color_.rgb()) return;
    color_ = color;
    update();
}

void AlphaSlider::set_alpha(double alpha) {
    if (std::abs(alpha - alpha_) < MIN_STEP) return;
    alpha_ = alpha;
    // The last pixel is width() - 1: in a bar 201 pixels wide, an alpha of 0.5 puts the handle at
    // x = 100.
    slider_x_ = alpha_ * std::max(width() - 1, 0);
    update();
}

void AlphaSlider::paintEvent(QPaintEvent*) {
    const QRect band = rect().adjusted(0, 5, 0, -5);
    QLinearGradient gradient(0, 0, width(), 0);
    gradient.setColorAt(0, with_alpha(color_, 0));
    gradient.setColorAt(1, with_alpha(color_, 255));

    QPainter painter(this);
    painter.drawTiledPixmap(band, checkerboard_pixmap_);
    painter.fillRect(band, gradient);
    painter.setPen(QPen(Qt::white, 2));
    painter.setBrush(Qt::transparent);
    painter.drawRect(static_cast<int>(slider_x_ - 3), 0, 6, height());
}

void AlphaSlider::mousePressEvent(QMouseEvent* event) { handle_mouse_event(*event); }

void AlphaSlider::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) handle_mouse_event(*event);
}

void AlphaSlider::resizeEvent(QResizeEvent*) {
    slider_x_ = alpha_ * std::max(width() - 1, 0);
    update();
}

void AlphaSlider::handle_mouse_event(const QMouseEvent& event) {
    const int last = std::max(width() - 1, 0);
    slider_x_ = std::clamp(event.position().x(), 0.0, double(last));
    // In a bar one pixel wide, `last` is 0 and can't be a divisor.
    alpha_ = last > 0 ? slider_x_ / last : 0;
    emit alphaChanged(alpha_);
    update();
}
