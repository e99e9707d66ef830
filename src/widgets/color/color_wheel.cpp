/*
 * Lets the user select saturation and value with the mouse on a gradient of one hue. hue_,
 * saturation_ and value_ are the source from which the selector position and the gradient are
 * derived. Mouse input and set_hue() go through update_color_from_sv(), which emits
 * colorChanged(), while set_color() only takes over the color.
 */
#include "widgets/color/color_wheel.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace {

QColor to_color(double hue, double saturation, double value) {
    return QColor::fromHsvF(static_cast<float>(hue), static_cast<float>(saturation), static_cast<float>(value));
}

// Dividing by the size minus one makes the last column reach saturation 1 and the last row value
// 0. The widget's minimum size keeps both divisors above 0.
QImage create_gradient(double hue, QSize size) {
    QImage image(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y) {
        auto* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
        const double value = 1 - y / (size.height() - 1.0);
        for (int x = 0; x < size.width(); ++x) line[x] = to_color(hue, x / (size.width() - 1.0), value).rgb();
    }
    return image;
}

}  // namespace

ColorWheel::ColorWheel(QWidget* parent) : QWidget(parent) {
    setMinimumSize(200, 150);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    update_selector_position();
}

void ColorWheel::set_color(const QColor& color) {
    if (color == color_) return;
    float hue = 0;
    float saturation = 0;
    float value = 0;
    color.getHsvF(&hue, &saturation, &value);
    // Black, white and gray report a hue of -1. hue_ and the gradient then stay as they are.
    if (hue >= 0 && hue != hue_) {
        hue_ = hue;
        gradient_image_ = {};
    }
    saturation_ = saturation;
    value_ = value;
    color_ = color;
    update_selector_position();
    update();
}

void ColorWheel::set_hue(double hue) {
    if (hue == hue_) return;
    hue_ = hue;
    gradient_image_ = {};
    update_color_from_sv();
    update();
}

void ColorWheel::paintEvent(QPaintEvent*) {
    // Builds the image only when it is missing, so dragging the selector doesn't recalculate every
    // pixel.
    if (gradient_image_.isNull()) gradient_image_ = create_gradient(hue_, size());
    QPainter painter(this);
    painter.drawImage(0, 0, gradient_image_);
    painter.setBrush(Qt::transparent);
    painter.setPen(QPen(Qt::white, 2));
    painter.drawEllipse(selector_pos_, 7, 7);
    // A black ring inside the white one keeps the selector visible on light and dark shades.
    painter.setPen(QPen(Qt::black, 1));
    painter.drawEllipse(selector_pos_, 6, 6);
}

void ColorWheel::resizeEvent(QResizeEvent*) {
    gradient_image_ = {};
    update_selector_position();
}

void ColorWheel::mousePressEvent(QMouseEvent* event) { handle_mouse_event(*event); }

void ColorWheel::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) handle_mouse_event(*event);
}

void ColorWheel::handle_mouse_event(const QMouseEvent& event) {
    const QPoint position = event.position().toPoint();
    // While the button is held down, the widget also receives positions outside its area.
    selector_pos_ = {std::clamp(position.x(), 0, width() - 1), std::clamp(position.y(), 0, height() - 1)};
    saturation_ = selector_pos_.x() / (width() - 1.0);
    // y grows downward but the value upward: at a height of 151, y = 30 gives 0.8.
    value_ = 1 - selector_pos_.y() / (height() - 1.0);
    update_color_from_sv();
    update();
}

void ColorWheel::update_color_from_sv() {
    const QColor color = to_color(hue_, saturation_, value_);
    if (color == color_) return;
    // Stores the color before emitting the signal. The receiver passes the color back to set_color(), which would
    // otherwise replace the exact hue and saturation with rounded ones.
    color_ = color;
    emit colorChanged(color_);
}

void ColorWheel::update_selector_position() {
    selector_pos_ = {static_cast<int>(saturation_ * (width() - 1)), static_cast<int>((1 - value_) * (height() - 1))};
}
