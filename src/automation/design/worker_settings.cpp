/*
 * Brings the settings of a run into usable ranges and turns two of its pauses from milliseconds
 * into seconds. normalized() works on a copy, so the stored values stay as they are.
 */
#include "automation/design/worker_settings.h"

#include <algorithm>

namespace {
constexpr double MIN_PAUSE_SECONDS = 0.05;
}

WorkerSettings WorkerSettings::normalized() const {
    WorkerSettings settings = *this;
    // Unlike std::clamp(), this comparison turns NaN into the maximum.
    settings.automation_speed = automation_speed < MAX_AUTOMATION_SPEED
                                    ? std::max(automation_speed, MIN_AUTOMATION_SPEED)
                                    : MAX_AUTOMATION_SPEED;
    settings.safety_sleep_ms = std::max(safety_sleep_ms, 50);
    settings.price_delay_ms = std::max(price_delay_ms, 0);
    settings.default_timeout_sec = std::max(default_timeout_sec, 1);
    settings.page_load_timeout_ms = std::max(page_load_timeout_ms, 1000);
    settings.upload_timeout_sec = std::max(upload_timeout_sec, 5);
    settings.upload_retries = std::max(upload_retries, 0);
    // A comparison with NaN is false, so NaN becomes 0 here.
    settings.login_wait_sec = login_wait_sec > 0 ? login_wait_sec : 0.0;
    return settings;
}

// The lower limit holds without normalized(), too: 20 ms give 0.05 s, not 0.02 s.
double WorkerSettings::safety_sleep_seconds() const { return std::max(safety_sleep_ms / 1000.0, MIN_PAUSE_SECONDS); }

double WorkerSettings::price_delay_seconds() const { return std::max(price_delay_ms / 1000.0, MIN_PAUSE_SECONDS); }
