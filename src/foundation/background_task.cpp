#include "foundation/background_task.h"

#include "foundation/debug_log.h"

#include <mutex>
#include <optional>

using namespace Qt::StringLiterals;

void log_failures(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        log_exception(u"background work"_s);
    }
}

TaskError describe_failure() {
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
    if (stop.stop_requested()) throw TaskFailure(TaskError::Cancelled, u"It was cancelled."_s);
}

TaskControl::Progress TaskReceiver::latest_only(TaskControl::Progress progress) const {
    if (!progress) return {};
    struct Latest {
        std::mutex mutex;
        std::optional<std::pair<int, int>> step;  ///< none once the receiver has taken it
    };
    return [to = *this, progress = std::move(progress), latest = std::make_shared<Latest>()](int done, int total) {
        const std::lock_guard lock(latest->mutex);
        const bool is_on_its_way = latest->step.has_value();
        latest->step = {done, total};
        if (is_on_its_way) return;
        to.send([progress, latest] {
            std::unique_lock taking(latest->mutex);
            const auto [now_done, now_total] = *std::exchange(latest->step, std::nullopt);
            taking.unlock();
            progress(now_done, now_total);
        });
    };
}
