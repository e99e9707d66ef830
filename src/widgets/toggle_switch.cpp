#include "widgets/toggle_switch.h"

#include <QPainter>

namespace {
constexpr int INSET = 3;  // of the handle from the track's edges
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
    // Without a start value the handle always moves on from where it is.
    animation_.stop();
    animation_.setEndValue(checked ? width() - 2 * handle_radius() - INSET : double(INSET));
    animation_.start();
}

void ToggleSwitch::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(isChecked() ? on_color_ : off_color_);
    painter.drawRoundedRect(QRectF(rect()), height() / 2.0, height() / 2.0);
    if (hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange)) {  // where the space bar would switch
        painter.setPen(handle_color_);
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), height() / 2.0, height() / 2.0);
        painter.setPen(Qt::NoPen);
    }
    painter.setBrush(handle_color_);
    const int diameter = int(2 * handle_radius());
    painter.drawEllipse(int(handle_position_), INSET, diameter, diameter);
}
