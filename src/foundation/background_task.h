#pragma once

#include <QLatin1StringView>
#include <QMetaType>
#include <QObject>
#include <QPointer>
#include <QRunnable>
#include <QString>
#include <QThreadPool>

#include <functional>
#include <memory>

/// What went wrong in a task, told to the one who started it. `kind` is a fixed word such as "Network".
struct TaskError {
    static constexpr QLatin1StringView UNEXPECTED{"Unexpected"};  ///< the kind of what nobody foresaw

    QString kind;
    QString message;
};
Q_DECLARE_METATYPE(TaskError)

/// Work for one of the pools. A task keeps copies of its data and holds no widget.
///
/// It reports exactly once: execute() does the work and gives back the report, an emission of one signal of the
/// task's signal holder; when it throws, failure() gives the report instead.
class BackgroundTask : public QRunnable {
public:
    using Report = std::function<void()>;

    void run() final;

protected:
    virtual Report execute() = 0;
    virtual Report failure(const TaskError& error) = 0;
};

/// The signal holder of a task. It belongs to the GUI thread, whoever lets go of it last. Connect with the receiver
/// as context object: a receiver that has died hears nothing.
template <typename Signals, typename... Arguments>
std::shared_ptr<Signals> make_signals(Arguments&&... arguments) {
    return std::shared_ptr<Signals>(new Signals(std::forward<Arguments>(arguments)...),
                                    [](Signals* holder) { holder->deleteLater(); });
}

/// Calls the function and writes what it throws to the debug log.
void log_failures(const std::function<void()>& action);

/// Runs `work` on a pool and hands its result to `deliver` on the receiver's thread; a receiver that has died
/// meanwhile hears nothing. For work that cannot fail: what it throws is only logged.
template <typename Work, typename Deliver>
void run_in_background(QThreadPool& pool, QObject* receiver, Work work, Deliver deliver) {
    const std::shared_ptr<QObject> messenger = make_signals<QObject>();
    pool.start([messenger, work = std::move(work), deliver = std::move(deliver), alive = QPointer<QObject>(receiver)] {
        log_failures([&] {
            QMetaObject::invokeMethod(
                messenger.get(),
                [deliver, alive, result = work()] {
                    if (alive) deliver(result);
                },
                Qt::QueuedConnection);
        });
    });
}
