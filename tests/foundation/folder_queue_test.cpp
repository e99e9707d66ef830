#include "foundation/task_pools.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QSemaphore>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

/// Simulated network drive that is offline: tasks that read its files block until respond() is called.
class OfflineDrive {
public:
    ~OfflineDrive() {
        respond();
        wait_for(pools::all_idle);
    }

    void read(const QString& file) {
        ++reads_;
        pools::artwork_task_runner(file).start([this] {
            ++waiting;
            responses_.acquire();
            --waiting;
        });
    }
    void respond() { responses_.release(reads_.exchange(0)); }

    std::atomic<int> waiting = 0;

private:
    std::atomic<int> reads_ = 0;
    QSemaphore responses_;
};

}  // namespace

TEST(FolderQueue, OfflineFoldersDelayOnlyTheirOwnPictures) {
    OfflineDrive drive;
    constexpr int FOLDERS = 20;  // more than the number of tasks that may run at once
    for (int i = 0; i < 50 * FOLDERS; ++i) drive.read(u"/nas/%1/%2.png"_s.arg(i % FOLDERS).arg(i));
    std::atomic<int> seen = 0;
    for (int i = 0; i < 100; ++i) pools::artwork_task_runner(u"/home/%1.png"_s.arg(i)).start([&seen] { ++seen; });
    EXPECT_TRUE(wait_for([&] { return seen == 100; }));
    EXPECT_LE(drive.waiting, FOLDERS) << "each folder may block only one thread";

    std::atomic<bool> has_run = false;
    pools::files().start([&has_run] { has_run = true; });
    EXPECT_TRUE(wait_for([&] { return has_run.load(); })) << "other pools must not be blocked";

    drive.respond();
    EXPECT_TRUE(wait_for(pools::all_idle)) << "every picture must be read in the end";
    EXPECT_EQ(drive.waiting, 0);
}

TEST(FolderQueue, StalledFolderDoesNotBlockOthers) {
    std::atomic<int> seen = 0;
    const auto read = [&seen](const QString& file) { pools::artwork_task_runner(file).start([&seen] { ++seen; }); };
    read(u"/nas/first.png"_s);
    ASSERT_TRUE(wait_for([&] { return seen == 1; }));
    OfflineDrive drive;  // delays all other tasks until the queue detects that those of this drive have stalled
    for (int i = 0; i < 100; ++i) drive.read(u"/nas/%1.png"_s.arg(i));
    read(u"/home/a.png"_s);
    EXPECT_TRUE(wait_for([&] { return seen == 2; }));
}

TEST(FolderQueue, RunsSeveralTasksOfResponsiveFolder) {
    std::atomic<int> seen = 0;
    QSemaphore third_started;
    pools::artwork_task_runner(u"/home/a.png"_s).start([&] { ++seen; });
    ASSERT_TRUE(wait_for([&] { return seen == 1; }));
    pools::artwork_task_runner(u"/home/b.png"_s).start([&] { seen += third_started.tryAcquire(1, 10'000) ? 1 : 0; });
    pools::artwork_task_runner(u"/home/c.png"_s).start([&] {
        third_started.release();
        ++seen;
    });
    ASSERT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(seen, 3);
}

TEST(FolderQueue, ClearDropsPendingTasks) {
    OfflineDrive drive;
    for (int i = 0; i < 10; ++i) drive.read(u"/nas/%1.png"_s.arg(i));
    ASSERT_TRUE(wait_for([&] { return drive.waiting == 1; }));
    pools::clear_pending();
    drive.respond();
    EXPECT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(drive.waiting, 0);
}
