/*
 * Keeps a hue and the position of its marker in step, whichever of the two changes. set_hue() and
 * resizing derive slider_y_ from hue_, while the mouse derives hue_ from slider_y_ and emits
 * hueChanged(). Painting only copies a prepared pixmap and draws the marker over it, so the pixmap
 * has to be rebuilt whenever the size changes.
 */
#include "widgets/color/hue_slider.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

HueSlider::HueSlider(QWidget* parent) : QWidget(parent) {
    setFixedWidth(25);
    setMinimumHeight(150);
    resize(25, 150);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    create_gradient();
}

void HueSlider::set_hue(double hue) {
    if (hue == hue_) return;
    hue_ = hue;
    slider_y_ = (1 - hue_) * (height() - 1);
    update();
}

void HueSlider::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.drawPixmap(0, 0, gradient_pixmap_);
    painter.setPen(QPen(Qt::white, 2));
    painter.setBrush(Qt::transparent);
    painter.drawRect(0, static_cast<int>(slider_y_ - 3), width(), 6);
}

void HueSlider::resizeEvent(QResizeEvent*) {
    create_gradient();
    slider_y_ = (1 - hue_) * (height() - 1);
    update();
}

void HueSlider::mousePressEvent(QMouseEvent* event) { handle_mouse_event(*event); }

void HueSlider::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) handle_mouse_event(*event);
}

void HueSlider::handle_mouse_event(const QMouseEvent& event) {
    // Clamping keeps the hue within 0 to 1 when a drag leaves the widget. At height 150, y = 200
    // becomes 149, which gives hue 0.
    slider_y_ = std::clamp(event.position().y(), 0.0, height() - 1.0);
    hue_ = 1 - slider_y_ / (height() - 1);
    emit hueChanged(hue_);
    update();
}

void HueSlider::create_gradient() {
    gradient_pixmap_ = QPixmap(size());
    gradient_pixmap_.fill(Qt::transparent);
    QLinearGradient gradient(0, 0, 0, height());
    constexpr int STEPS = 10;
    // Hues 1 and 0 are both red, so stops at the ends alone would give a plain red bar.
    for (int step = 0; step <= STEPS; ++step) {
        const double position = step / double{STEPS};
        gradient.setColorAt(position, QColor::fromHsvF(static_cast<float>(1 - position), 1, 1));
    }
    QPainter painter(&gradient_pixmap_);
    painter.fillRect(rect().adjusted(5, 0, -5, 0), gradient);
}
