#pragma once

#include "automation/design/worker_settings.h"
#include "foundation/settings.h"
#include "store/records/store_settings.h"

#include <QStringList>

// Settings for uploads, with their stored names and default values. See also TRUNCATE_FIELD_LIMITS and SKIP_UPLOAD_...
// in store_settings.h.

/// Whether the marketplace translates the texts of one language into the others.
inline constexpr Setting<bool> USE_MARKETPLACE_TRANSLATION{"USE_MARKETPLACE_TRANSLATION", false};

/// "publish" puts designs online; any other value saves them as drafts.
inline const Setting<QString> SUBMIT_ACTION{"SUBMIT_ACTION", QStringLiteral("draft")};
bool publishes_designs(const QSettings& settings);

inline constexpr Setting<bool> CLOSE_BROWSER_AFTER_QUEUE{"CLOSE_BROWSER_AFTER_QUEUE", false};

/// Divisor for the pauses between a run's steps. Read it with read_automation_speed(), because the stored value
/// may be invalid.
inline constexpr Setting<double> AUTOMATION_SPEED{"AUTOMATION_SPEED", 1.0};

/// Returns the speed factor within its limits, or 1.0 if the stored value is not a finite number.
double read_automation_speed(const QSettings& settings);

inline constexpr Setting<int> SAFETY_SLEEP_MS{"Advanced/safety_sleep", 500};
inline constexpr Setting<int> PRICE_DELAY_MS{"Advanced/price_delay", 300};
inline constexpr Setting<int> DEFAULT_TIMEOUT_SEC{"Advanced/default_timeout", 20};
inline constexpr Setting<int> PAGE_LOAD_TIMEOUT_MS{"Advanced/page_load_timeout", 80000};
inline constexpr Setting<int> UPLOAD_TIMEOUT_SEC{"Advanced/upload_timeout", 120};
inline constexpr Setting<int> UPLOAD_RETRIES{"Advanced/upload_retries", 3};
inline constexpr Setting<int> LOGIN_WAIT_SEC{"Advanced/login_wait", 3};

WorkerSettings read_worker_settings(const QSettings& settings);

/// Log of submissions. A new entry contains the time, the action, the number of submissions, and CREATE or EDIT:
/// "2026-03-03T14:05:09.120000,Publish,1,CREATE".
inline const Setting<QStringList> ANALYTICS_SUBMISSION_LOG{"ANALYTICS_SUBMISSION_LOG", {}};
