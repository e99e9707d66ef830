#include "automation/browser/browser_profile.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"
#include "foundation/task_result.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const QString ASIDE = u".cleared-"_s;

/// Also true for a link that leads nowhere.
bool exists(const QString& path) { return QFileInfo::exists(path) || QFileInfo(path).isSymLink(); }

/// A link goes alone, without the folder that it leads to.
bool remove_all(const QString& path) {
    const bool is_folder = QFileInfo(path).isDir() && !QFileInfo(path).isSymLink();
    return is_folder ? QDir(path).removeRecursively() : QFile::remove(path);
}

}  // namespace

namespace browser_profile {

QString set_aside() {
    const QString profile = AppPaths::CHROME_PROFILE();
    if (!exists(profile)) return {};
    int number = 1;
    while (exists(profile + ASIDE + QString::number(number))) ++number;
    const QString aside = profile + ASIDE + QString::number(number);
    QString reason;
    if (!files::move(profile, aside, &reason)) throw TaskFailure(TaskError::File, reason);
    return aside;
}

void remove(const QString& folder) {
    // Chrome's last processes and virus scanners may still hold some of its files.
    if (!files::patiently([&folder] { return remove_all(folder); }))
        throw TaskFailure(TaskError::File, u"some files could not be removed. The next start tries again."_s);
}

void remove_leftovers() {
    const QFileInfo profile(AppPaths::CHROME_PROFILE());
    for (const QFileInfo& leftover :
         profile.dir().entryInfoList({profile.fileName() + ASIDE + u'*'}, QDir::AllEntries | QDir::NoDotAndDotDot))
        remove_all(leftover.filePath());  // or the next start does
}

}  // namespace browser_profile
