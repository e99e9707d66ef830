#include "foundation/task_pools.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QSemaphore>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

/// A network drive that is off. Whoever looks at one of its files waits until it answers.
class SilentDrive {
public:
    ~SilentDrive() {
        answer();
        wait_for(pools::all_idle);
    }

    void look_at(const QString& file) {
        ++looks_;
        pools::folder_of(file).start([this] {
            ++waiting;
            answers_.acquire();
            --waiting;
        });
    }
    void answer() { answers_.release(looks_.exchange(0)); }

    std::atomic<int> waiting = 0;

private:
    std::atomic<int> looks_ = 0;
    QSemaphore answers_;
};

}  // namespace

TEST(FolderQueue, SilentFoldersHoldUpOnlyTheirOwnPictures) {
    SilentDrive drive;
    constexpr int FOLDERS = 20;  // more than there are threads for pictures
    for (int i = 0; i < 50 * FOLDERS; ++i) drive.look_at(u"/nas/%1/%2.png"_s.arg(i % FOLDERS).arg(i));
    std::atomic<int> seen = 0;
    for (int i = 0; i < 100; ++i) pools::folder_of(u"/home/%1.png"_s.arg(i)).start([&seen] { ++seen; });
    EXPECT_TRUE(wait_for([&] { return seen == 100; }));
    EXPECT_LE(drive.waiting, FOLDERS) << "one thread for each is enough";

    std::atomic<bool> is_packed = false;
    pools::files().start([&is_packed] { is_packed = true; });
    EXPECT_TRUE(wait_for([&] { return is_packed.load(); })) << "a backup, say";

    drive.answer();
    EXPECT_TRUE(wait_for(pools::all_idle)) << "every picture is looked at in the end";
    EXPECT_EQ(drive.waiting, 0);
}

TEST(FolderQueue, AFolderThatFallsSilentLetsTheOthersGoOn) {
    std::atomic<int> seen = 0;
    const auto look = [&seen](const QString& file) { pools::folder_of(file).start([&seen] { ++seen; }); };
    look(u"/nas/first.png"_s);
    ASSERT_TRUE(wait_for([&] { return seen == 1; }));
    SilentDrive drive;  // and it has all threads from now on
    for (int i = 0; i < 100; ++i) drive.look_at(u"/nas/%1.png"_s.arg(i));
    look(u"/home/a.png"_s);
    EXPECT_TRUE(wait_for([&] { return seen == 2; }));
}

TEST(FolderQueue, AFolderThatAnswersGetsSeveralThreads) {
    std::atomic<int> seen = 0;
    QSemaphore second_begins;
    pools::folder_of(u"/home/a.png"_s).start([&] { ++seen; });
    ASSERT_TRUE(wait_for([&] { return seen == 1; }));
    pools::folder_of(u"/home/b.png"_s).start([&] { seen += second_begins.tryAcquire(1, 10'000) ? 1 : 0; });
    pools::folder_of(u"/home/c.png"_s).start([&] {
        second_begins.release();
        ++seen;
    });
    ASSERT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(seen, 3);
}

TEST(FolderQueue, TheEndDropsWhatHasNotBegun) {
    SilentDrive drive;
    for (int i = 0; i < 10; ++i) drive.look_at(u"/nas/%1.png"_s.arg(i));
    ASSERT_TRUE(wait_for([&] { return drive.waiting == 1; }));
    pools::clear_waiting();
    drive.answer();
    EXPECT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(drive.waiting, 0);
}
