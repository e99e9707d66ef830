#pragma once

inline constexpr double SLOWEST_AUTOMATION = 0.5;
inline constexpr double FASTEST_AUTOMATION = 2.0;

/// Timings and switches of one run. normalized() gives the values that a run really uses.
struct WorkerSettings {
    double automation_speed = 1.0;  ///< every fixed pause is divided by it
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
    int outage_limit_sec = 120;  ///< how long a run waits for a marketplace that stays away
    int upload_pause_sec = 60;   ///< between two tries when it takes no more files for now

    WorkerSettings normalized() const;

    double safety_sleep_seconds() const;
    double price_delay_seconds() const;
};
