#pragma once

#include <QString>
#include <QThreadPool>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <mutex>

/// Queue of file tasks, grouped by folder. If a folder stops responding, such as an offline network share, tasks for
/// other folders soon run in place of its own.
class FolderQueue {
public:
    using Task = std::function<void()>;

    /// Runs at most `max_tasks` at once, plus tasks that hang. `pool` needs threads for all of them and for a watcher.
    FolderQueue(QThreadPool& pool, int max_tasks) : pool_(pool), max_tasks_(max_tasks) {}

    void start(const QString& folder, Task task);
    void clear();  ///< drops the tasks that have not started

private:
    using Clock = std::chrono::steady_clock;

    struct Folder {
        std::deque<Task> pending;
        int running = 0;
        /// True once a task has finished in time, until one stalls or ends late. If false, tasks wait for each other.
        bool is_responsive = false;
    };
    struct Running {
        Folder& folder;
        Clock::time_point begin;
        bool is_stalled = false;
    };

    // Call start_pending() and mark_stalled() only while `mutex_` is locked.
    void start_pending();
    void mark_stalled();

    void finish(std::list<Running>::iterator task);
    void watch_for_stalls();

    QThreadPool& pool_;
    const int max_tasks_;
    std::mutex mutex_;
    std::condition_variable all_started_;
    std::map<QString, Folder> folders_;
    std::list<Folder*> pending_folders_;  ///< folders with pending tasks, starting with the one that has waited longest
    std::list<Running> running_;
    int active_tasks_ = 0;  ///< running tasks that have not stalled
    bool is_watched_ = false;
};
