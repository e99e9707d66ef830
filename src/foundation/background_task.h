#pragma once

#include "foundation/task_pools.h"
#include "foundation/task_result.h"

#include <QObject>
#include <QPointer>

#include <functional>
#include <memory>
#include <stop_token>
#include <type_traits>

/// The signal holder of a task. It belongs to the GUI thread, whoever lets go of it last. Connect with the receiver
/// as context object: a receiver that has died hears nothing.
template <typename Signals, typename... Arguments>
std::shared_ptr<Signals> make_signals(Arguments&&... arguments) {
    return std::shared_ptr<Signals>(new Signals(std::forward<Arguments>(arguments)...),
                                    [](Signals* holder) { holder->deleteLater(); });
}

/// Calls the function and writes what it throws to the debug log.
void log_failures(const std::function<void()>& action);

/// What the exception that is being handled says to the user. One that nobody foresaw is written to the debug log.
TaskError describe_failure();

/// What long work is given by run_in_background().
class TaskControl {
public:
    using Progress = std::function<void(int done, int total)>;

    TaskControl(std::stop_token stop_token, Progress progress)
        : stop(std::move(stop_token)), progress_(std::move(progress)) {}

    const std::stop_token stop;  ///< requested when the work is cancelled and when the program ends

    /// Throws a TaskFailure of the kind Cancelled once a stop is requested.
    void throw_if_cancelled() const;

    /// Cheap enough for every small step: a receiver that is busy hears only the latest.
    void report(int done, int total) const {
        if (progress_) progress_(done, total);
    }

private:
    const Progress progress_;
};

/// The way from a task to the object that started it. Once that has died, nothing arrives.
class TaskReceiver {
public:
    explicit TaskReceiver(QObject* receiver) : receiver_(receiver) {}

    /// Calls the function on the receiver's thread, in the order of sending.
    template <typename Message>
    void send(Message message) const {
        QMetaObject::invokeMethod(
            messenger_.get(),
            [receiver = receiver_, message = std::move(message)]() mutable {
                if (receiver) message();
            },
            Qt::QueuedConnection);
    }

    TaskControl::Progress latest_only(TaskControl::Progress progress) const;

private:
    std::shared_ptr<QObject> messenger_ = make_signals<QObject>();
    QPointer<QObject> receiver_;
};

/// What becomes of the work: what it gives back, or what it throws.
template <typename Work>
auto attempt(Work& work, const TaskControl& control) {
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
        return Result(describe_failure());
    }
}

template <typename Work>
using EndOf = decltype(attempt(std::declval<Work&>(), std::declval<const TaskControl&>()));

/// Runs `work` on a pool and hands its end to `deliver` on the receiver's thread, exactly once; a receiver that has
/// died meanwhile hears nothing. The work may take a `const TaskControl&`.
///
/// `deliver` takes a TaskResult of what the work gives back. It may take the bare value instead, when an empty value
/// says enough of a failure. A request_stop() on what is given back here cancels the work, which then ends as it likes.
template <typename Work, typename Deliver>
std::stop_source run_in_background(pools::Place place, QObject* receiver, Work work, Deliver deliver,
                                   TaskControl::Progress on_progress = {}) {
    std::stop_source cancel;
    const TaskReceiver to(receiver);
    const TaskControl control(cancel.get_token(), to.latest_only(std::move(on_progress)));
    auto run = [=]() mutable {
        log_failures([&] {
            const std::stop_callback at_the_end(pools::shutdown_token(), [&] { cancel.request_stop(); });
            to.send([deliver = std::move(deliver), result = attempt(work, control)]() mutable {
                if constexpr (std::is_invocable_v<Deliver&, decltype(*std::move(result))>)
                    deliver(result ? *std::move(result) : std::remove_cvref_t<decltype(*result)>());
                else
                    deliver(std::move(result));
            });
        });
    };
    place.start(std::move(run));
    return cancel;
}
