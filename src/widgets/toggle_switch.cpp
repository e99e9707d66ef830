#include "widgets/toggle_switch.h"

#include <QPainter>

namespace {
constexpr int INSET = 3;  // distance between the handle and the edge of the track
}

ToggleSwitch::ToggleSwitch(QWidget* parent, const QColor& handle_color, const QColor& off_color, const QColor& on_color)
    : QAbstractButton(parent),
      handle_color_(handle_color),
      off_color_(off_color),
      on_color_(on_color),
      animation_(this, "handle_position") {
    setCheckable(true);
    setFixedSize(50, 26);
    animation_.setDuration(200);
    animation_.setEasingCurve(QEasingCurve::InOutCubic);
    connect(this, &QAbstractButton::toggled, this, &ToggleSwitch::on_toggle);
    on_toggle(isChecked());
}

void ToggleSwitch::set_handle_position(double position) {
    handle_position_ = position;
    update();
}

double ToggleSwitch::handle_radius() const { return height() / 2.0 - INSET; }

void ToggleSwitch::on_toggle(bool checked) {
    animation_.stop();
    // Set only the end value, so that the animation starts at the handle's current position.
    animation_.setEndValue(checked ? width() - 2 * handle_radius() - INSET : double(INSET));
    animation_.start();
}

void ToggleSwitch::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(isChecked() ? on_color_ : off_color_);
    painter.drawRoundedRect(QRectF(rect()), height() / 2.0, height() / 2.0);
    // Draws a focus frame only if the user navigates with the keyboard.
    if (hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange)) {
        painter.setPen(handle_color_);
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), height() / 2.0, height() / 2.0);
        painter.setPen(Qt::NoPen);
    }
    painter.setBrush(handle_color_);
    const int diameter = int(2 * handle_radius());
    painter.drawEllipse(int(handle_position_), INSET, diameter, diameter);
}
