#include "foundation/background_task.h"

#include "foundation/debug_log.h"

#include <mutex>
#include <optional>

using namespace Qt::StringLiterals;

void run_and_log_exceptions(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        log_exception(u"background work"_s);
    }
}

TaskError current_task_error() {
    try {
        throw;
    } catch (const TaskFailure& failure) {
        return failure.error();
    } catch (const std::exception& error) {
        log_exception(u"background work"_s);
        return {TaskError::Unexpected, QString::fromUtf8(error.what())};
    } catch (...) {
        log_exception(u"background work"_s);
        return {TaskError::Unexpected, u"The task failed for an unknown reason."_s};
    }
}

void TaskControl::throw_if_cancelled() const {
    if (stop.stop_requested()) throw TaskFailure(TaskError::Cancelled, u"The task was cancelled."_s);
}

TaskControl::Progress TaskReceiver::coalesced(TaskControl::Progress progress) const {
    if (!progress) return {};
    struct Latest {
        std::mutex mutex;
        /// Finished steps and total steps in the latest report; std::nullopt unless its delivery is pending.
        std::optional<std::pair<int, int>> step;
    };
    return
        [receiver = *this, progress = std::move(progress), latest = std::make_shared<Latest>()](int done, int total) {
            const std::lock_guard lock(latest->mutex);
            const bool is_delivery_pending = latest->step.has_value();
            latest->step = {done, total};
            if (is_delivery_pending) return;
            receiver.send([progress, latest] {
                std::unique_lock delivery_lock(latest->mutex);
                const auto [latest_done, latest_total] = *std::exchange(latest->step, std::nullopt);
                delivery_lock.unlock();
                progress(latest_done, latest_total);
            });
        };
}
