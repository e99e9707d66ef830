#include "foundation/folder_queue.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto STALL_TIMEOUT = 2s;  // long enough to read a large picture from a slow disk
constexpr auto CHECK_INTERVAL = 250ms;

}  // namespace

void FolderQueue::start(const QString& folder, Task task) {
    const std::lock_guard lock(mutex_);
    Folder& queue = folders_[folder];
    if (queue.pending.empty()) pending_folders_.push_back(&queue);
    queue.pending.push_back(std::move(task));
    start_pending();
}

void FolderQueue::clear() {
    const std::lock_guard lock(mutex_);
    for (Folder* const folder : pending_folders_) folder->pending.clear();
    pending_folders_.clear();
    all_started_.notify_all();
}

void FolderQueue::start_pending() {
    const auto may_run = [](const Folder* folder) { return folder->is_responsive || folder->running == 0; };
    while (active_tasks_ < max_tasks_) {
        const auto next = std::ranges::find_if(pending_folders_, may_run);
        if (next == pending_folders_.end()) break;
        Folder& folder = **next;
        pending_folders_.erase(next);
        ++active_tasks_;
        ++folder.running;
        const auto running = running_.insert(running_.end(), {folder, Clock::now()});
        pool_.start([this, running, task = std::move(folder.pending.front())] {
            task();
            finish(running);
        });
        folder.pending.pop_front();
        if (!folder.pending.empty()) pending_folders_.push_back(&folder);
    }
    if (pending_folders_.empty()) {
        all_started_.notify_all();
        return;
    }
    if (!std::exchange(is_watched_, true)) pool_.start([this] { watch_for_stalls(); });
}

void FolderQueue::finish(std::list<Running>::iterator task) {
    const std::lock_guard lock(mutex_);
    if (!task->is_stalled) --active_tasks_;
    --task->folder.running;
    task->folder.is_responsive = !task->is_stalled;
    running_.erase(task);
    start_pending();
}

void FolderQueue::mark_stalled() {
    for (Running& task : running_) {
        if (task.is_stalled || Clock::now() - task.begin < STALL_TIMEOUT) continue;
        task.is_stalled = true;
        task.folder.is_responsive = false;
        --active_tasks_;
    }
}

/// Regularly checks for tasks that hang, and starts pending tasks in their place. Returns once no tasks are pending.
void FolderQueue::watch_for_stalls() {
    std::unique_lock lock(mutex_);
    while (!all_started_.wait_for(lock, CHECK_INTERVAL, [this] { return pending_folders_.empty(); })) {
        mark_stalled();
        start_pending();
    }
    is_watched_ = false;
}
