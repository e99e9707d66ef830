#include "services/retries.h"

#include "foundation/clock.h"
#include "foundation/task_pools.h"
#include "services/service_error.h"

#include <condition_variable>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

constexpr int MAX_ATTEMPTS = 3;
constexpr std::chrono::minutes RETRY_TIMEOUT{2};  // limited, because other requests may be waiting in the queue

/// Sleeps for `duration`, or until the program shuts down.
void sleep_unless_shutting_down(std::chrono::seconds duration) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any condition;
    condition.wait_for(lock, pools::shutdown_token(), duration, [] { return false; });
}

}  // namespace

http::Response send_with_retries(const std::function<http::Response()>& send,
                                 const std::function<bool(int)>& is_overload,
                                 const std::function<void(const QString&)>& on_retry) {
    const auto start = clock_time::now();
    for (int attempt = 1;; ++attempt) {
        const auto is_last = [attempt] { return attempt == MAX_ATTEMPTS || pools::shutdown_token().stop_requested(); };
        QString reason;
        try {
            http::Response response = send();
            if (!is_overload(response.status) || is_last()) return response;
            reason = u"API overloaded (%1)."_s.arg(response.status);
        } catch (const ServiceError& error) {
            const bool is_too_late = clock_time::now() - start >= RETRY_TIMEOUT;
            if (!is_connection_failure(error.error().kind) || is_last() || is_too_late) throw;
            reason = u"Network error: "_s + error.error().message;
        }
        const std::chrono::seconds delay(1 << (attempt - 1));
        if (on_retry) on_retry(reason + u" Retrying in %1 second(s)..."_s.arg(delay.count()));
        sleep_unless_shutting_down(delay);
    }
}
