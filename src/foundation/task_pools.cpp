#include "foundation/task_pools.h"

#include <QThread>

#include <algorithm>
#include <array>

namespace {

QThreadPool* make_pool(int threads) {
    auto* const pool = new QThreadPool;
    pool->setMaxThreadCount(threads);
    return pool;
}

std::array<QThreadPool*, 5> all() {
    return {&pools::automation(), &pools::tasks(), &pools::deepl(), &pools::files(), &pools::store()};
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
    static QThreadPool* const pool = make_pool(qBound(2, QThread::idealThreadCount() - 1, 8));
    return *pool;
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
    for (QThreadPool* const pool : all())
        if (pool != &store()) pool->clear();  // what waits there is the user's work
}

}  // namespace pools
