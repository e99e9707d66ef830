#include "automation/browser_profile.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"

#include <QDir>
#include <QFileInfo>

#include <filesystem>

using namespace Qt::StringLiterals;

namespace fs = std::filesystem;

namespace {

const QString ASIDE = u".cleared-"_s;

fs::path to_path(const QString& path) { return QFileInfo(path).filesystemFilePath(); }

/// Chrome's last processes and virus scanners may still hold some of its files.
template <typename Action>
void patiently(const char* purpose, Action action) {
    std::error_code error;
    const bool done = files::patiently([&] {
        action(error);
        return !error;
    });
    if (!done) throw fs::filesystem_error(purpose, error);
}

/// Also true for a link that leads nowhere.
bool exists(const QString& path) { return fs::exists(fs::symlink_status(to_path(path))); }

}  // namespace

namespace browser_profile {

QString set_aside() {
    const QString profile = AppPaths::CHROME_PROFILE();
    if (!exists(profile)) return {};
    int number = 1;
    while (exists(profile + ASIDE + QString::number(number))) ++number;
    const QString aside = profile + ASIDE + QString::number(number);
    patiently("set aside", [&](std::error_code& error) { fs::rename(to_path(profile), to_path(aside), error); });
    return aside;
}

void remove(const QString& folder) {
    patiently("remove", [&](std::error_code& error) { fs::remove_all(to_path(folder), error); });
}

void remove_leftovers() {
    const QFileInfo profile(AppPaths::CHROME_PROFILE());
    for (const QFileInfo& leftover :
         profile.dir().entryInfoList({profile.fileName() + ASIDE + u'*'}, QDir::AllEntries | QDir::NoDotAndDotDot)) {
        std::error_code ignored;  // the next start tries again
        fs::remove_all(leftover.filesystemFilePath(), ignored);
    }
}

}  // namespace browser_profile
