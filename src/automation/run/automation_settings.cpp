#include "automation/run/automation_settings.h"

#include <algorithm>
#include <cmath>

bool publishes_designs(const QSettings& settings) { return SUBMIT_ACTION.read(settings) == u"publish"; }

double read_automation_speed(const QSettings& settings) {
    const double speed = AUTOMATION_SPEED.read(settings);
    if (!std::isfinite(speed)) return AUTOMATION_SPEED.default_value;
    return std::clamp(speed, MIN_AUTOMATION_SPEED, MAX_AUTOMATION_SPEED);
}

WorkerSettings read_worker_settings(const QSettings& settings) {
    return {
        .automation_speed = read_automation_speed(settings),
        .skip_colors_on_edit = SKIP_UPLOAD_COLORS.read(settings),
        .skip_pricing_on_edit = SKIP_UPLOAD_PRICING.read(settings),
        .skip_listing_on_edit = SKIP_UPLOAD_LISTING.read(settings),
        .truncate_over_limit = TRUNCATE_FIELD_LIMITS.read(settings),
        .safety_sleep_ms = SAFETY_SLEEP_MS.read(settings),
        .price_delay_ms = PRICE_DELAY_MS.read(settings),
        .default_timeout_sec = DEFAULT_TIMEOUT_SEC.read(settings),
        .page_load_timeout_ms = PAGE_LOAD_TIMEOUT_MS.read(settings),
        .upload_timeout_sec = UPLOAD_TIMEOUT_SEC.read(settings),
        .upload_retries = UPLOAD_RETRIES.read(settings),
        .login_wait_sec = static_cast<double>(LOGIN_WAIT_SEC.read(settings)),
    };
}
