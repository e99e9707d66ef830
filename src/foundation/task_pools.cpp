#include "foundation/task_pools.h"

#include "foundation/folder_queue.h"

#include <QFileInfo>
#include <QThread>

#include <algorithm>
#include <array>

namespace {

QThreadPool* make_pool(int threads) {
    auto* const pool = new QThreadPool;
    pool->setMaxThreadCount(threads);
    return pool;
}

/// Returns the number of tasks to run in parallel.
int parallel_threads() { return qBound(2, QThread::idealThreadCount() - 1, 8); }

std::array<QThreadPool*, 6> all_pools() {
    return {&pools::automation(), &pools::tasks(),    &pools::deepl(),
            &pools::files(),      &pools::pictures(), &pools::store()};
}

FolderQueue& picture_folders() {
    static auto* const queue = new FolderQueue(pools::pictures(), parallel_threads());
    return *queue;
}

std::stop_source& shutdown() {
    static auto* const source = new std::stop_source;
    return *source;
}

}  // namespace

namespace pools {

QThreadPool& automation() {
    static QThreadPool* const pool = make_pool(1);
    return *pool;
}

QThreadPool& store() {
    static QThreadPool* const pool = make_pool(1);
    return *pool;
}

QThreadPool& tasks() {
    static QThreadPool* const pool = make_pool(1);
    return *pool;
}

QThreadPool& deepl() {
    static QThreadPool* const pool = make_pool(1);
    return *pool;
}

QThreadPool& files() {
    static QThreadPool* const pool = make_pool(parallel_threads());
    return *pool;
}

QThreadPool& pictures() {
    constexpr int MAX_STALLED_FOLDERS = 200;
    static QThreadPool* const pool = make_pool(MAX_STALLED_FOLDERS);
    return *pool;
}

void TaskRunner::start(std::function<void()> task) const {
    if (folder.isNull())
        pool.start(std::move(task), priority);
    else
        picture_folders().start(folder, std::move(task));
}

TaskRunner artwork_task_runner(const QString& picture) {
    TaskRunner runner(pictures());
    runner.folder = QFileInfo(picture).path();
    return runner;
}

std::stop_token shutdown_token() { return shutdown().get_token(); }

void request_shutdown() { shutdown().request_stop(); }

bool all_idle() {
    // A pool with pending tasks always has an active thread, so there is no need to check for pending tasks.
    return std::ranges::all_of(all_pools(), [](const QThreadPool* pool) { return pool->activeThreadCount() == 0; });
}

bool wait_for_all(int milliseconds) {
    return std::ranges::all_of(all_pools(),
                               [milliseconds](QThreadPool* pool) { return pool->waitForDone(milliseconds); });
}

void clear_pending() {
    picture_folders().clear();
    for (QThreadPool* const pool : all_pools())
        if (pool != &store()) pool->clear();  // the store's pending tasks may save the user's work
}

}  // namespace pools
