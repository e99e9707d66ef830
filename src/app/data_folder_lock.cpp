#include "app/data_folder_lock.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"
#include "webdriver/process_group.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr int YOUNG_MS = 1000;  // its process may not have asked the system yet to guard it

/// A folder that cannot be locked cannot be written either: the start goes on and tells about the folder itself.
bool try_lock(QLockFile& file, int milliseconds) {
    return file.tryLock(milliseconds) || file.error() != QLockFile::LockFailedError;
}

/// Qt itself needs room for another file before it takes away a lock that is left over, and a full disk has none.
bool take_away(QLockFile& file) {
    const QDateTime made = QFileInfo(file.fileName()).lastModified();
    return made.addMSecs(YOUNG_MS) < QDateTime::currentDateTime() && file.removeStaleLockFile();
}

/// On a write-protected disk it stays for ever.
bool has_lost_its_process(const QLockFile& file) {
    qint64 process = 0;
    return file.getLockInfo(&process, nullptr, nullptr) && !webdriver::ProcessGroup::is_running(process) &&
           files::refuses_new_files(QFileInfo(file.fileName()).path());
}

bool take_lock(QLockFile& file, int milliseconds) {
    // Nobody can take away a lock whose process lives, however old it is: the system guards the file. Any other is left
    // over, from a crash or from the computer on which this folder was before.
    file.setStaleLockTime(YOUNG_MS);
    return try_lock(file, 0) || (take_away(file) && try_lock(file, 0)) || has_lost_its_process(file) ||
           (milliseconds > 0 && try_lock(file, milliseconds));
}

}  // namespace

DataFolderLock::DataFolderLock()
    : window_(AppPaths::UPLOADER_DIR() + u"/window.lock"_s), data_(AppPaths::UPLOADER_DIR() + u"/data.lock"_s) {}

bool DataFolderLock::take() {
    QDir().mkpath(AppPaths::UPLOADER_DIR());
    return take_lock(window_, 0) && take_lock(data_, 20000);
}
