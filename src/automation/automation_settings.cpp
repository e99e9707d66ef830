#include "automation/automation_settings.h"

#include <algorithm>
#include <cmath>

double read_automation_speed(const QSettings& settings) {
    const double speed = AUTOMATION_SPEED.read(settings);
    if (!std::isfinite(speed)) return AUTOMATION_SPEED.default_value;
    return std::clamp(speed, SLOWEST_AUTOMATION, FASTEST_AUTOMATION);
}
