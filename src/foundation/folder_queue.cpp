#include "foundation/folder_queue.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto PATIENCE = 2s;  // a large picture from a slow disk takes less
constexpr auto PAUSE = 250ms;

}  // namespace

void FolderQueue::start(const QString& folder, Task task) {
    const std::lock_guard lock(mutex_);
    Folder& place = folders_[folder];
    if (place.waiting.empty()) turns_.push_back(&place);
    place.waiting.push_back(std::move(task));
    start_waiting();
}

void FolderQueue::clear() {
    const std::lock_guard lock(mutex_);
    for (Folder* const folder : turns_) folder->waiting.clear();
    turns_.clear();
    nothing_waits_.notify_all();
}

void FolderQueue::start_waiting() {
    const auto may_run = [](const Folder* folder) { return folder->answers || folder->running == 0; };
    while (answering_ < most_) {
        const auto next = std::ranges::find_if(turns_, may_run);
        if (next == turns_.end()) break;
        Folder& folder = **next;
        turns_.erase(next);
        ++answering_;
        ++folder.running;
        const auto running = running_.insert(running_.end(), {folder, Clock::now()});
        pool_.start([this, running, task = std::move(folder.waiting.front())] {
            task();
            end(running);
        });
        folder.waiting.pop_front();
        if (!folder.waiting.empty()) turns_.push_back(&folder);
    }
    if (turns_.empty()) return nothing_waits_.notify_all();
    if (!std::exchange(is_watched_, true)) pool_.start([this] { watch(); });
}

void FolderQueue::end(std::list<Running>::iterator task) {
    const std::lock_guard lock(mutex_);
    if (!task->is_silent) --answering_;
    --task->folder.running;
    task->folder.answers = !task->is_silent;
    running_.erase(task);
    start_waiting();
}

void FolderQueue::give_up_silent() {
    for (Running& task : running_) {
        if (task.is_silent || Clock::now() - task.begin < PATIENCE) continue;
        task.is_silent = true;
        task.folder.answers = false;
        --answering_;
    }
}

/// While tasks wait: when all threads hang, nobody else is there to start them.
void FolderQueue::watch() {
    std::unique_lock lock(mutex_);
    while (!nothing_waits_.wait_for(lock, PAUSE, [this] { return turns_.empty(); })) {
        give_up_silent();
        start_waiting();
    }
    is_watched_ = false;
}
