#include "automation/browser/installed_chrome.h"

#include "foundation/files.h"

#include <QDir>
#include <QFile>
#include <QVersionNumber>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace installed_chrome {

/// Looks where the driver looks. Starting Chrome to ask it would open a window.
std::optional<QString> version() {
    for (const char* const place : {"LOCALAPPDATA", "ProgramFiles", "ProgramFiles(x86)"}) {
        const QDir folder(qEnvironmentVariable(place) + u"/Google/Chrome/Application"_s);
        if (!folder.exists(u"chrome.exe"_s)) continue;
        // Each version has a folder. After an update there are two, until Chrome has been closed.
        QVersionNumber newest;
        for (const QString& name : folder.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            newest = std::max(newest, QVersionNumber::fromString(name));
        return newest.toString();
    }
    return std::nullopt;
}

/// Chrome holds this file open as long as it runs, and lets nobody else open it. One that was just ended may take a
/// moment to let go.
bool is_using(const QString& profile_folder) {
    QFile lock(profile_folder + u"/lockfile"_s);
    return !files::patiently(
        [&] { return !lock.exists() || lock.open(QIODevice::ReadWrite | QIODevice::ExistingOnly); });
}

bool needs_no_sandbox() { return false; }

}  // namespace installed_chrome
