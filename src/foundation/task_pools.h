#pragma once

#include <QString>
#include <QThreadPool>

#include <functional>
#include <stop_token>

/// The program's thread pools. Qt's global pool is left to Qt's own image functions. The pools are never destroyed,
/// because their destructors would wait forever for a task that hangs.
namespace pools {

QThreadPool& automation();  ///< one thread, reserved for controlling the browser
QThreadPool& store();       ///< one thread, reserved for the card database
QThreadPool& tasks();       ///< one thread on which Gemini writes and translates texts
QThreadPool& deepl();       ///< one thread for translating with DeepL, so that DeepL and Gemini don't delay each other
QThreadPool& files();       ///< several threads, for disk operations, short web requests and other tasks

/// Returns the pool for reading artwork files, which may be on an offline network drive. Use artwork_task_runner() for
/// many tasks: this pool would start too many of them at once.
QThreadPool& pictures();

/// Thread pool and priority for the tasks passed to start(). If `folder` is set, the tasks are queued by folder instead
/// of by priority, so that a folder that doesn't respond hardly delays tasks for other folders.
struct TaskRunner {
    // NOLINTNEXTLINE: implicit, so that callers can pass a pool
    TaskRunner(QThreadPool& task_pool, int task_priority = 0) : pool(task_pool), priority(task_priority) {}

    void start(std::function<void()> task) const;

    QThreadPool& pool;
    int priority;
    QString folder;  ///< folder of the artwork that the tasks read; if null, they run directly in `pool`
};

/// Returns a runner whose tasks start before others in the pool, for results that the user is waiting for.
inline TaskRunner high_priority(QThreadPool& pool) { return {pool, 1}; }

/// Returns a runner for tasks that read artwork in the same folder as the file `picture`. If this folder doesn't
/// respond, tasks for other folders are hardly delayed.
TaskRunner artwork_task_runner(const QString& picture);

/// Returns a stop token that is triggered at shutdown. Pass it to blocking requests, so that they end immediately.
std::stop_token shutdown_token();
void request_shutdown();

bool all_idle();                      ///< true if no pool has running or pending tasks
bool wait_for_all(int milliseconds);  ///< waits for each pool in turn; returns false once one takes longer than this
void clear_pending();                 ///< drops tasks that have not started, except for the store's

}  // namespace pools
