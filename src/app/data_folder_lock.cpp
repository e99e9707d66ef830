#include "app/data_folder_lock.h"

#include "foundation/app_paths.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

/// A folder that cannot be locked cannot be written either: the start goes on and tells about the folder itself.
bool take_lock(QLockFile& file, int milliseconds) {
    // Nobody can take away a lock whose process lives, however old it is: the system guards the file. Any other is left
    // over, from a crash or from the computer on which this folder was before.
    file.setStaleLockTime(1000);
    return file.tryLock(milliseconds) || file.error() != QLockFile::LockFailedError;
}

}  // namespace

DataFolderLock::DataFolderLock()
    : window_(AppPaths::UPLOADER_DIR() + u"/window.lock"_s), data_(AppPaths::UPLOADER_DIR() + u"/data.lock"_s) {}

bool DataFolderLock::take() {
    QDir().mkpath(AppPaths::UPLOADER_DIR());
    return take_lock(window_, 0) && take_lock(data_, 20000);
}
