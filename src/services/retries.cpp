#include "services/retries.h"

#include "foundation/clock.h"
#include "foundation/task_pools.h"
#include "services/service_error.h"

#include <condition_variable>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

constexpr int MAX_RETRIES = 3;
constexpr std::chrono::minutes PATIENCE{2};  // a service that stays silent holds up whoever waits for it

/// Waits, but never longer than the program lives.
void pause(std::chrono::seconds duration) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any end;
    end.wait_for(lock, pools::shutdown_token(), duration, [] { return false; });
}

}  // namespace

http::Response ask_patiently(const std::function<http::Response()>& ask, const std::function<bool(int)>& is_overload,
                             const std::function<void(const QString&)>& notice) {
    const auto start = clock_time::now();
    for (int attempt = 1;; ++attempt) {
        const auto is_last = [attempt] { return attempt == MAX_RETRIES || pools::shutdown_token().stop_requested(); };
        QString trouble;
        try {
            http::Response response = ask();
            if (!is_overload(response.status) || is_last()) return response;
            trouble = u"API overloaded (%1)."_s.arg(response.status);
        } catch (const ServiceError& error) {
            const bool is_too_late = clock_time::now() - start >= PATIENCE;
            if (!is_connection_failure(error.error().kind) || is_last() || is_too_late) throw;
            trouble = u"Network error: "_s + error.error().message;
        }
        const std::chrono::seconds wait(1 << (attempt - 1));
        if (notice) notice(trouble + u" Retrying in %1 second(s)..."_s.arg(wait.count()));
        pause(wait);
    }
}
