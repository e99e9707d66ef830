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

TEST_F(UserFileTest, KeepsOldFileWhenDiskIsFull) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    put(path_, "old work");
    UserFile file(path_);
    // If the data fits into the file's buffer, writing fails only when the buffer is flushed.
    for (const int length : {100, 5'000, 500'000}) {
        const FullDisk full;
        EXPECT_FALSE(file.write(QByteArray(length, 'x'))) << length;
        QSaveFile in_pieces(path_);
        ASSERT_TRUE(in_pieces.open(QIODevice::WriteOnly));
        // The results of write() are ignored, because commit() must report the failure.
        for (int i = 0; i < 10; ++i) in_pieces.write(QByteArray(length / 10, 'x'));
        EXPECT_FALSE(files::commit(in_pieces)) << length;
    }
    EXPECT_EQ(contents(path_), "old work");
    EXPECT_EQ(names(), QStringList("work.json")) << "no incomplete file may remain";
    EXPECT_TRUE(file.write("new work"));
    EXPECT_EQ(contents(path_), "new work");
}

TEST_F(UserFileTest, CopiesDamagedFileBeforeNextSave) {
    clock_time::set_source([] {
        const QDateTime time(QDate(2026, 3, 9), QTime(7, 5, 1));
        return clock_time::TimePoint(std::chrono::milliseconds(time.toMSecsSinceEpoch()));
    });
    put(path_, "garbage");
    UserFile file(path_);
    EXPECT_EQ(file.read(), "garbage");
    file.mark_damaged("invalid content");
    EXPECT_TRUE(files::damaged_files().contains(path_));
    EXPECT_EQ(names().size(), 1) << "reading must not create a copy";

    EXPECT_TRUE(file.write("first"));
    EXPECT_TRUE(file.write("second"));
    EXPECT_EQ(contents(path_), "second");
    EXPECT_EQ(names(), QStringList({"work.json", "work.json.damaged-20260309-070501"}));
    EXPECT_EQ(contents(path_ + ".damaged-20260309-070501"), "garbage");

    file.mark_damaged("again, within the same second");
    EXPECT_TRUE(file.remove());
    EXPECT_EQ(preserved_copies(path_).size(), 2);
    EXPECT_FALSE(QFile::exists(path_));
    clock_time::set_source({});
}

TEST_F(UserFileTest, KeepsDamagedFileThatCannotBeCopied) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    put(path_, "much damaged work");
    UserFile file(path_);
    file.read();
    file.mark_damaged("invalid content");
    {
        const FullDisk full;
        EXPECT_FALSE(file.write("new"));
        EXPECT_FALSE(file.remove());
    }
    EXPECT_EQ(contents(path_), "much damaged work");
    EXPECT_EQ(names().size(), 1);

    EXPECT_TRUE(file.write("new")) << "each save retries the copy";
    EXPECT_EQ(contents(path_), "new");
    EXPECT_EQ(preserved_copies(path_).size(), 1);
}

TEST_F(UserFileTest, NeverReplacesUnreadableFile) {
    UserFile missing(path_);
    EXPECT_EQ(missing.read(), std::nullopt);
    EXPECT_FALSE(missing.is_damaged()) << "a missing file is not damaged";

    ASSERT_TRUE(QDir().mkpath(path_ + "/inside"));  // simulates a file that not even root can read
    UserFile file(path_);
    EXPECT_EQ(file.read(), std::nullopt);
    EXPECT_TRUE(file.is_damaged());
    EXPECT_FALSE(file.write("new"));
    EXPECT_TRUE(QDir(path_ + "/inside").exists());
}

TEST_F(UserFileTest, RetriesWhileAnotherProgramHasFileOpen) {
    if (!LockedFile::is_supported()) GTEST_SKIP() << LockedFile::SKIP_REASON;
    put(path_, "old");
    UserFile file(path_);
    while_briefly_locked(path_, [&] { EXPECT_EQ(file.read(), "old"); });
    while_briefly_locked(path_, [&] { EXPECT_TRUE(file.write("new")); });
    while_briefly_locked(path_, [&] { EXPECT_TRUE(file.remove()); });
    EXPECT_TRUE(names().isEmpty());

    put(path_, "much work");
    QString reason;
    {
        const LockedFile held(path_);
        EXPECT_FALSE(file.write("new", &reason));
        EXPECT_EQ(reason, "Another program has the file open.");
        EXPECT_EQ(file.read(), std::nullopt);
        EXPECT_TRUE(file.read_failed());
        EXPECT_FALSE(file.write("new"));
    }
    EXPECT_EQ(contents(path_), "much work");
    EXPECT_EQ(names().size(), 1) << "no incomplete file may remain";
}
