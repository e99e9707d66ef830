#include "settings/speed_block.h"

#include "automation/run/automation_settings.h"
#include "widgets/wheel.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSignalBlocker>
#include <QSlider>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

int to_tenths(double speed) { return int(std::nearbyint(speed * 10)); }

}  // namespace

SpeedBlock::SpeedBlock(QSettings& settings)
    : SettingsBlock(settings, {u"fa5s.tachometer-alt"_s, u"Automation Speed"_s}, QSize(500, 140)),
      slider_(new QSlider(Qt::Horizontal)),
      value_label_(make_caption({})) {
    add_description(
        u"Adjust how quickly the automation advances through each step. Higher values reduce waiting times between "
        "actions."_s);

    slider_->setAccessibleName(u"Automation Speed"_s);
    slider_->setRange(to_tenths(MIN_AUTOMATION_SPEED), to_tenths(MAX_AUTOMATION_SPEED));
    slider_->setPageStep(1);
    slider_->setValue(to_tenths(AUTOMATION_SPEED.default_value));
    slider_->setCursor(Qt::PointingHandCursor);
    ignore_wheel(slider_);
    connect(slider_, &QSlider::valueChanged, this, &SpeedBlock::on_automation_speed_changed);
    value_label_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    update_automation_speed_label(AUTOMATION_SPEED.default_value);

    auto* const row = new QHBoxLayout;
    row->setSpacing(12);
    row->addWidget(slider_, 4);
    row->addWidget(value_label_, 1);  // fixed share of the row, so that the slider's length doesn't depend on the text
    rows()->addLayout(row);

    sync_timer_.setSingleShot(true);
    sync_timer_.setInterval(300ms);
    connect(&sync_timer_, &QTimer::timeout, this, [this] { write_settings(settings_); });
}

void SpeedBlock::load() {
    const double speed = read_automation_speed(settings_);
    const QSignalBlocker blocker(slider_);
    slider_->setValue(to_tenths(speed));
    update_automation_speed_label(speed);
}

void SpeedBlock::on_automation_speed_changed(int tenths) {
    const double speed = tenths / 10.0;
    AUTOMATION_SPEED.write(settings_, speed);
    sync_timer_.start();
    update_automation_speed_label(speed);
}

void SpeedBlock::update_automation_speed_label(double speed) {
    QString description = u"Normal"_s;
    if (speed < 1.0) description = u"Safer"_s;
    if (speed > 1.0) description = u"Faster"_s;
    value_label_->setText(u"%1x (%2)"_s.arg(speed, 0, 'f', 1).arg(description));
}
