#include "app/data_folder_lock.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"
#include "webdriver/process_group.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

/// Age from which an unlocked lock file counts as stale. A newer one may belong to a process that has created it but
/// not locked it yet.
constexpr int MIN_STALE_AGE_MS = 1000;

/// Tries to lock the file and returns whether that has succeeded. Also returns true if the file can't be created, since
/// that doesn't mean that the program is already running.
bool try_lock(QLockFile& file, int timeout_ms) {
    return file.tryLock(timeout_ms) || file.error() != QLockFile::LockFailedError;
}

/// Removes a lock file left over from a crash. QLockFile would do that in tryLock(), but needs to create another file
/// for it, which fails on a full disk.
bool remove_if_stale(QLockFile& file) {
    const QDateTime created_at = QFileInfo(file.fileName()).lastModified();
    return created_at.addMSecs(MIN_STALE_AGE_MS) < QDateTime::currentDateTime() && file.removeStaleLockFile();
}

/// Returns whether the lock is stale but cannot be deleted because the folder is read-only. Such a lock doesn't keep
/// the program from starting.
bool is_stale_and_read_only(const QLockFile& file) {
    qint64 process = 0;
    return file.getLockInfo(&process, nullptr, nullptr) && !webdriver::ProcessGroup::is_running(process) &&
           files::is_folder_read_only(QFileInfo(file.fileName()).path());
}

bool acquire_lock(QLockFile& file, int timeout_ms) {
    // Lets QLockFile remove lock files of at least this age, which a crash or another computer has left behind. Lock
    // files of running processes are safe, because the system keeps them locked.
    file.setStaleLockTime(MIN_STALE_AGE_MS);
    if (try_lock(file, 0)) return true;
    if (remove_if_stale(file) && try_lock(file, 0)) return true;
    if (is_stale_and_read_only(file)) return true;
    return timeout_ms > 0 && try_lock(file, timeout_ms);
}

}  // namespace

DataFolderLock::DataFolderLock()
    : window_(AppPaths::UPLOADER_DIR() + u"/window.lock"_s), data_(AppPaths::UPLOADER_DIR() + u"/data.lock"_s) {}

bool DataFolderLock::acquire() {
    QDir().mkpath(AppPaths::UPLOADER_DIR());
    return acquire_lock(window_, 0) && acquire_lock(data_, 20000);
}
