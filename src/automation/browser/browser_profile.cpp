#include "automation/browser/browser_profile.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"
#include "foundation/task_result.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const QString CLEARED_SUFFIX = u".cleared-"_s;

/// Returns whether the path exists. Unlike QFileInfo::exists(), also returns true for broken links.
bool exists(const QString& path) { return QFileInfo::exists(path) || QFileInfo(path).isSymLink(); }

/// Deletes a file, a folder or a link, but not the folder that a link points to.
bool remove_all(const QString& path) {
    const bool is_folder = QFileInfo(path).isDir() && !QFileInfo(path).isSymLink();
    return is_folder ? QDir(path).removeRecursively() : QFile::remove(path);
}

}  // namespace

namespace browser_profile {

QString move_away() {
    const QString profile = AppPaths::CHROME_PROFILE();
    if (!exists(profile)) return {};
    int number = 1;
    while (exists(profile + CLEARED_SUFFIX + QString::number(number))) ++number;
    const QString new_path = profile + CLEARED_SUFFIX + QString::number(number);
    QString reason;
    if (!files::move(profile, new_path, &reason)) throw TaskFailure(TaskError::File, reason);
    return new_path;
}

void remove(const QString& folder) {
    // Exiting Chrome processes or virus scanners may still have some files open.
    if (!files::retry_while_locked([&folder] { return remove_all(folder); }))
        throw TaskFailure(TaskError::File,
                          u"some files could not be removed. Vantrelle will try again the next time it starts."_s);
}

void remove_leftovers() {
    const QFileInfo profile(AppPaths::CHROME_PROFILE());
    for (const QFileInfo& leftover : profile.dir().entryInfoList({profile.fileName() + CLEARED_SUFFIX + u'*'},
                                                                 QDir::AllEntries | QDir::NoDotAndDotDot))
        remove_all(leftover.filePath());  // files that can't be deleted now are left for the next call
}

}  // namespace browser_profile
