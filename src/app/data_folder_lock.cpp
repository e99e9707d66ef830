#include "app/data_folder_lock.h"

#include "foundation/app_paths.h"

#include <QDir>

namespace {

/// A folder that cannot be locked cannot be written either: the start goes on and tells about the folder itself.
bool take_lock(QLockFile& file, int milliseconds) {
    // A lock is stale when its process has gone, however long ago it was taken.
    file.setStaleLockTime(0);
    return file.tryLock(milliseconds) || file.error() != QLockFile::LockFailedError;
}

}  // namespace

DataFolderLock::DataFolderLock()
    : window_(AppPaths::UPLOADER_DIR() + QStringLiteral("/window.lock")),
      data_(AppPaths::UPLOADER_DIR() + QStringLiteral("/data.lock")) {}

bool DataFolderLock::take() {
    QDir().mkpath(AppPaths::UPLOADER_DIR());
    return take_lock(window_, 0) && take_lock(data_, 20000);
}
