#include "automation/browser/installed_chrome.h"

#include "foundation/files.h"

#include <QDir>
#include <QFile>
#include <QVersionNumber>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace installed_chrome {

/// Reads the version from Chrome's installation folder, because starting Chrome to get its version would open a window.
/// Searches the folders in which ChromeDriver looks for Chrome.
std::optional<QString> version() {
    for (const char* const variable : {"LOCALAPPDATA", "ProgramFiles", "ProgramFiles(x86)"}) {
        const QDir folder(qEnvironmentVariable(variable) + u"/Google/Chrome/Application"_s);
        if (!folder.exists(u"chrome.exe"_s)) continue;
        // Each version has its own folder. After an update, the previous version's folder remains until Chrome is
        // closed.
        QVersionNumber newest;
        for (const QString& name : folder.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            newest = std::max(newest, QVersionNumber::fromString(name));
        return newest.toString();
    }
    return std::nullopt;
}

/// Checks whether Chrome has locked the profile's `lockfile`. Retries, because an exiting Chrome may need a moment to
/// release it.
bool is_profile_in_use(const QString& profile_folder) {
    QFile lock(profile_folder + u"/lockfile"_s);
    return !files::retry_while_locked(
        [&] { return !lock.exists() || lock.open(QIODevice::ReadWrite | QIODevice::ExistingOnly); });
}

bool must_disable_sandbox() { return false; }

}  // namespace installed_chrome
