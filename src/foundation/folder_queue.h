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

/// Work on the files of many folders. One on a network may not answer for minutes: then only its own files wait, and
/// without threads of their own but for the few that were asked for at first.
class FolderQueue {
public:
    using Task = std::function<void()>;

    /// So many tasks at once. The pool needs more threads than that: those that wait for a silent folder don't count.
    FolderQueue(QThreadPool& pool, int tasks_at_once) : pool_(pool), most_(tasks_at_once) {}

    void start(const QString& folder, Task task);
    void clear();  ///< drops the tasks that have not begun

private:
    using Clock = std::chrono::steady_clock;

    struct Folder {
        std::deque<Task> waiting;
        int running = 0;
        bool answers = false;  ///< one that nobody has heard of yet gets one task at a time
    };
    struct Running {
        Folder& folder;
        Clock::time_point begin;
        bool is_silent = false;
    };

    // Called with the lock held
    void start_waiting();
    void give_up_silent();

    void end(std::list<Running>::iterator task);
    void watch();

    QThreadPool& pool_;
    const int most_;
    std::mutex mutex_;
    std::condition_variable nothing_waits_;
    std::map<QString, Folder> folders_;
    std::list<Folder*> turns_;  ///< the folders with waiting tasks, in the order in which they get a thread
    std::list<Running> running_;
    int answering_ = 0;  ///< the running tasks but for the silent ones
    bool is_watched_ = false;
};
