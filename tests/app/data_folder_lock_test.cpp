/*
 * Checks that the age of a lock file does not decide who may use the data folder: a day-old file
 * still held by an object keeps others out, and one that nobody holds does not.
 */
#include "app/data_folder_lock.h"
#include "foundation/app_paths.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QFile>

namespace {

QString window_lock() { return AppPaths::UPLOADER_DIR() + "/window.lock"; }

// ReadWrite keeps the content of an existing file. WriteOnly alone would empty it.
void make_a_day_old(const QString& path) {
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime));
}

}  // namespace

TEST(DataFolderLock, StaysLockedWhileWindowIsOpen) {
    DataFolderLock first;
    ASSERT_TRUE(first.acquire());
    make_a_day_old(window_lock());
    EXPECT_FALSE(DataFolderLock().acquire());
}

TEST(DataFolderLock, IgnoresLeftoverLockFiles) {
    AppPaths::init_dirs();
    const QByteArray leftover_contents[] = {
        "",
        "4242\nvantrelle\nold-laptop\n0123456789abcdef0123456789abcdef\n01234567-89ab-cdef-0123-456789abcdef\n",
    };
    for (const QByteArray& bytes : leftover_contents) {
        put(window_lock(), bytes);
        make_a_day_old(window_lock());
        EXPECT_TRUE(DataFolderLock().acquire()) << bytes.toStdString();
    }
}
