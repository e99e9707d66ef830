#pragma once

inline constexpr double MIN_AUTOMATION_SPEED = 0.5;
inline constexpr double MAX_AUTOMATION_SPEED = 2.0;

/// Settings of one run. The worker applies normalized() to them, because stored values may be out of range.
struct WorkerSettings {
    double automation_speed = 1.0;  ///< divisor for the pauses between a run's steps
    bool skip_colors_on_edit = false;
    bool skip_pricing_on_edit = false;
    bool skip_listing_on_edit = false;
    bool truncate_over_limit = false;
    int safety_sleep_ms = 500;
    int price_delay_ms = 300;
    int default_timeout_sec = 20;
    int page_load_timeout_ms = 80000;
    int upload_timeout_sec = 120;
    int upload_retries = 3;
    double login_wait_sec = 3.0;
    int outage_limit_sec = 120;  ///< how long a run waits while the marketplace is unreachable or shows another page
    int upload_pause_sec = 60;   ///< how long a run waits when the marketplace limits the upload rate

    WorkerSettings normalized() const;

    double safety_sleep_seconds() const;
    double price_delay_seconds() const;
};
