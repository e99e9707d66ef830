#pragma once

#include "foundation/task_pools.h"
#include "foundation/task_result.h"

#include <QObject>
#include <QPointer>

#include <functional>
#include <memory>
#include <stop_token>
#include <type_traits>

/// Creates a QObject, such as one that emits a task's signals. It is deleted by the event loop of the thread that
/// created it, even if another thread drops the last reference. Pass the receiver to connect() as context object, so
/// that no signal reaches a destroyed receiver.
template <typename Object, typename... Arguments>
std::shared_ptr<Object> make_shared_qobject(Arguments&&... arguments) {
    return std::shared_ptr<Object>(new Object(std::forward<Arguments>(arguments)...),
                                   [](Object* object) { object->deleteLater(); });
}

/// Calls `action` and writes any exception that it throws to the debug log.
void run_and_log_exceptions(const std::function<void()>& action);

/// Converts the exception being handled to an error for the user. Writes unexpected exceptions to the debug log.
TaskError current_task_error();

/// Progress reports and cancellation for background work.
class TaskControl {
public:
    using Progress = std::function<void(int done, int total)>;

    TaskControl(std::stop_token stop_token, Progress progress)
        : stop(std::move(stop_token)), progress_(std::move(progress)) {}

    const std::stop_token stop;  ///< signals that the work was cancelled or the program is shutting down

    /// Throws a TaskFailure of kind TaskError::Cancelled if a stop has been requested.
    void throw_if_cancelled() const;

    /// Reports that `done` of `total` steps are finished. May be called for every small step, because a busy receiver
    /// gets only the latest report.
    void report(int done, int total) const {
        if (progress_) progress_(done, total);
    }

private:
    const Progress progress_;
};

/// Channel from a background task to an object on the current thread. Messages to a destroyed object are dropped.
class TaskReceiver {
public:
    explicit TaskReceiver(QObject* receiver) : receiver_(receiver) {}

    /// Calls the function `message` on the receiver's thread. Functions are called in the order in which they were
    /// sent.
    template <typename Message>
    void send(Message message) const {
        QMetaObject::invokeMethod(
            messenger_.get(),
            [receiver = receiver_, message = std::move(message)]() mutable {
                if (receiver) message();
            },
            Qt::QueuedConnection);
    }

    /// Returns a callback that calls `progress` on the receiver's thread. While the receiver is busy, only the latest
    /// report is kept.
    TaskControl::Progress coalesced(TaskControl::Progress progress) const;

private:
    std::shared_ptr<QObject> messenger_ = make_shared_qobject<QObject>();
    QPointer<QObject> receiver_;
};

/// Runs `work` and returns a TaskResult with its value or with the error that it threw.
template <typename Work>
auto run_catching(Work& work, const TaskControl& control) {
    const auto call = [&] {
        if constexpr (std::is_invocable_v<Work&, const TaskControl&>)
            return work(control);
        else
            return work();
    };
    using Value = decltype(call());
    using Result = std::conditional_t<std::is_void_v<Value>, TaskResult<>, TaskResult<Value>>;
    try {
        if constexpr (std::is_void_v<Value>) {
            call();
            return Result(std::monostate());
        } else {
            return Result(call());
        }
    } catch (...) {
        return Result(current_task_error());
    }
}

template <typename Work>
using TaskResultOf = decltype(run_catching(std::declval<Work&>(), std::declval<const TaskControl&>()));

/// Calls `deliver` with the TaskResult or, if `deliver` takes a plain value, with the value alone. After a failure,
/// that value is default-constructed.
template <typename Deliver, typename Result>
void deliver_result(Deliver& deliver, Result result) {
    if constexpr (std::is_invocable_v<Deliver&, decltype(*std::move(result))>)
        deliver(result ? *std::move(result) : std::remove_cvref_t<decltype(*result)>());
    else
        deliver(std::move(result));
}

/// Runs `work` on a pool, then calls `deliver` with the result on the receiver's thread, unless the receiver has been
/// destroyed. `work` may take a `const TaskControl&` to report progress and to check whether it was cancelled.
///
/// `deliver` takes either a TaskResult or the plain value, which is default-constructed after a failure. To cancel the
/// work, call request_stop() on the returned stop source. Work that hasn't started may be dropped at shutdown.
template <typename Work, typename Deliver>
std::stop_source run_in_background(pools::TaskRunner runner, QObject* receiver, Work work, Deliver deliver,
                                   TaskControl::Progress on_progress = {}) {
    std::stop_source cancel;
    const TaskReceiver task_receiver(receiver);
    const TaskControl control(cancel.get_token(), task_receiver.coalesced(std::move(on_progress)));
    auto run = [=]() mutable {
        run_and_log_exceptions([&] {
            const std::stop_callback on_shutdown(pools::shutdown_token(), [&] { cancel.request_stop(); });
            task_receiver.send([deliver = std::move(deliver), result = run_catching(work, control)]() mutable {
                deliver_result(deliver, std::move(result));
            });
        });
    };
    runner.start(std::move(run));
    return cancel;
}
