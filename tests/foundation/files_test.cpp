#include "foundation/files.h"
#include "foundation/clock.h"
#include "foundation/user_folders.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QSaveFile>
#include <QTemporaryDir>

namespace {

class UserFileTest : public testing::Test {
protected:
    QStringList names() const { return QDir(folder_.path()).entryList(QDir::Files, QDir::Name); }

    QTemporaryDir folder_{user_folders::home() + "/XXXXXX"};
    const QString path_ = folder_.filePath("work.json");
};

}  // namespace

TEST_F(UserFileTest, AFullDiskLeavesTheOldFile) {
    if (!FullDisk::works()) GTEST_SKIP() << FullDisk::WHY_NOT;
    put(path_, "old work");
    UserFile file(path_);
    // The lengths below and above what a file's buffer holds fail at different moments.
    for (const int length : {100, 5'000, 500'000}) {
        const FullDisk full;
        EXPECT_FALSE(file.write(QByteArray(length, 'x'))) << length;
        QSaveFile in_pieces(path_);
        ASSERT_TRUE(in_pieces.open(QIODevice::WriteOnly));
        for (int i = 0; i < 10; ++i) in_pieces.write(QByteArray(length / 10, 'x'));  // some of them fail
        EXPECT_FALSE(files::commit(in_pieces)) << length;
    }
    EXPECT_EQ(contents(path_), "old work");
    EXPECT_EQ(names(), QStringList("work.json")) << "nothing half-written may stay behind";
    EXPECT_TRUE(file.write("new work"));
    EXPECT_EQ(contents(path_), "new work");
}

TEST_F(UserFileTest, ADamagedFileIsKeptAsideBeforeTheNextSave) {
    clock_time::set_source([] {
        const QDateTime time(QDate(2026, 3, 9), QTime(7, 5, 1));
        return clock_time::TimePoint(std::chrono::milliseconds(time.toMSecsSinceEpoch()));
    });
    put(path_, "garbage");
    UserFile file(path_);
    EXPECT_EQ(file.read(), "garbage");
    file.mark_damaged("no sense in it");
    EXPECT_TRUE(files::found_damaged().contains(path_));
    EXPECT_EQ(names().size(), 1) << "reading alone makes no copy";

    EXPECT_TRUE(file.write("first"));
    EXPECT_TRUE(file.write("second"));
    EXPECT_EQ(contents(path_), "second");
    EXPECT_EQ(names(), QStringList({"work.json", "work.json.damaged-20260309-070501"}));
    EXPECT_EQ(contents(path_ + ".damaged-20260309-070501"), "garbage");

    file.mark_damaged("again, within the same second");
    EXPECT_TRUE(file.remove());
    EXPECT_EQ(kept_aside(path_).size(), 2);
    EXPECT_FALSE(QFile::exists(path_));
    clock_time::set_source({});
}

TEST_F(UserFileTest, NothingIsSavedWhileTheDamagedFileCannotBeCopied) {
    if (!FullDisk::works()) GTEST_SKIP() << FullDisk::WHY_NOT;
    put(path_, "much damaged work");
    UserFile file(path_);
    file.read();
    file.mark_damaged("no sense in it");
    {
        const FullDisk full;
        EXPECT_FALSE(file.write("new"));
        EXPECT_FALSE(file.remove());
    }
    EXPECT_EQ(contents(path_), "much damaged work");
    EXPECT_EQ(names().size(), 1);

    EXPECT_TRUE(file.write("new")) << "every save tries again";
    EXPECT_EQ(contents(path_), "new");
    EXPECT_EQ(kept_aside(path_).size(), 1);
}

TEST_F(UserFileTest, WhatCannotBeReadIsNeverReplaced) {
    UserFile missing(path_);
    EXPECT_EQ(missing.read(), std::nullopt);
    EXPECT_FALSE(missing.is_damaged()) << "no file is no damage";

    ASSERT_TRUE(QDir().mkpath(path_ + "/inside"));  // nobody can open a folder as a file, not even the administrator
    UserFile file(path_);
    EXPECT_EQ(file.read(), std::nullopt);
    EXPECT_TRUE(file.is_damaged());
    EXPECT_FALSE(file.write("new"));
    EXPECT_TRUE(QDir(path_ + "/inside").exists());
}

TEST_F(UserFileTest, IsPatientWithAnotherProgramThatHasTheFileOpen) {
    if (!HeldFile::works()) GTEST_SKIP() << HeldFile::WHY_NOT;
    put(path_, "old");
    UserFile file(path_);
    while_held_for_a_moment(path_, [&] { EXPECT_EQ(file.read(), "old"); });
    while_held_for_a_moment(path_, [&] { EXPECT_TRUE(file.write("new")); });
    while_held_for_a_moment(path_, [&] { EXPECT_TRUE(file.remove()); });
    EXPECT_TRUE(names().isEmpty());

    put(path_, "much work");
    QString reason;
    {
        const HeldFile held(path_);
        EXPECT_FALSE(file.write("new", &reason));
        EXPECT_EQ(reason, "Another program has the file open.");
        EXPECT_EQ(file.read(), std::nullopt);
        EXPECT_TRUE(file.is_unread());
        EXPECT_FALSE(file.write("new"));
    }
    EXPECT_EQ(contents(path_), "much work");
    EXPECT_EQ(names().size(), 1) << "nothing half-written may stay behind";
}
