#pragma once

#include "automation/design/worker_settings.h"
#include "foundation/settings.h"
#include "store/records/store_settings.h"

#include <QStringList>

// What the user chose for uploads. The Settings page writes these keys; a run reads them when its card starts, so a
// change counts from the next card on. TRUNCATE_FIELD_LIMITS and SKIP_UPLOAD_... belong to them, too.

/// The marketplace translates the English texts itself.
inline constexpr Setting<bool> USE_MARKETPLACE_TRANSLATION{"USE_MARKETPLACE_TRANSLATION", false};

/// "publish" puts a design online, anything else saves a draft.
inline const Setting<QString> SUBMIT_ACTION{"SUBMIT_ACTION", QStringLiteral("draft")};

inline constexpr Setting<bool> CLOSE_BROWSER_AFTER_QUEUE{"CLOSE_BROWSER_AFTER_QUEUE", false};

/// To be read with read_automation_speed(): the file may hold anything.
inline constexpr Setting<double> AUTOMATION_SPEED{"AUTOMATION_SPEED", 1.0};

/// The speed factor within its bounds; 1.0 for what is no number.
double read_automation_speed(const QSettings& settings);

inline constexpr Setting<int> SAFETY_SLEEP_MS{"Advanced/safety_sleep", 500};
inline constexpr Setting<int> PRICE_DELAY_MS{"Advanced/price_delay", 300};
inline constexpr Setting<int> DEFAULT_TIMEOUT_SEC{"Advanced/default_timeout", 20};
inline constexpr Setting<int> PAGE_LOAD_TIMEOUT_MS{"Advanced/page_load_timeout", 80000};
inline constexpr Setting<int> UPLOAD_TIMEOUT_SEC{"Advanced/upload_timeout", 120};
inline constexpr Setting<int> UPLOAD_RETRIES{"Advanced/upload_retries", 3};
inline constexpr Setting<int> LOGIN_WAIT_SEC{"Advanced/login_wait", 3};

/// Timings and switches as they are now, for the card that starts.
WorkerSettings read_worker_settings(const QSettings& settings);

/// One entry for each submitted design, oldest first: "2026-03-03T14:05:09.120000,Publish,1,CREATE".
inline const Setting<QStringList> ANALYTICS_SUBMISSION_LOG{"ANALYTICS_SUBMISSION_LOG", {}};
