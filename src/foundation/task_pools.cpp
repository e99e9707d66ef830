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

/// For work that keeps processors busy, too.
int several_threads() { return qBound(2, QThread::idealThreadCount() - 1, 8); }

std::array<QThreadPool*, 6> all() {
    return {&pools::automation(), &pools::tasks(),    &pools::deepl(),
            &pools::files(),      &pools::pictures(), &pools::store()};
}

FolderQueue& picture_folders() {
    static auto* const queue = new FolderQueue(pools::pictures(), several_threads());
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
    static QThreadPool* const pool = make_pool(several_threads());
    return *pool;
}

QThreadPool& pictures() {
    constexpr int MOST_SILENT_FOLDERS = 200;
    static QThreadPool* const pool = make_pool(MOST_SILENT_FOLDERS);
    return *pool;
}

void Place::start(std::function<void()> task) const {
    if (folder.isNull())
        pool.start(std::move(task), priority);
    else
        picture_folders().start(folder, std::move(task));
}

Place folder_of(const QString& picture) {
    Place place(pictures());
    place.folder = QFileInfo(picture).path();
    return place;
}

std::stop_token shutdown_token() { return shutdown().get_token(); }

void request_shutdown() { shutdown().request_stop(); }

bool all_idle() {
    // A pool that still holds waiting tasks has an active thread, so its thread count tells all.
    return std::ranges::all_of(all(), [](const QThreadPool* pool) { return pool->activeThreadCount() == 0; });
}

bool wait_for_all(int milliseconds) {
    return std::ranges::all_of(all(), [milliseconds](QThreadPool* pool) { return pool->waitForDone(milliseconds); });
}

void clear_waiting() {
    picture_folders().clear();
    for (QThreadPool* const pool : all())
        if (pool != &store()) pool->clear();  // what waits there is the user's work
}

}  // namespace pools
