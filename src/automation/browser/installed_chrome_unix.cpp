/*
 * Finds Chrome or Chromium on the search path, reads its version, and tests whether a profile's
 * lock link names a running process.
 */
#include "automation/browser/installed_chrome.h"

#include "webdriver/process_group.h"

#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

#include <unistd.h>

using namespace Qt::StringLiterals;

namespace installed_chrome {

std::optional<QString> version() {
    constexpr int TIMEOUT_MS = 5000;
    for (const QString& name : {u"google-chrome"_s, u"chromium"_s, u"chromium-browser"_s}) {
        const QString program = QStandardPaths::findExecutable(name);
        if (program.isEmpty()) continue;
        QProcess chrome;
        chrome.start(program, {u"--version"_s}, QIODevice::ReadOnly);
        chrome.waitForFinished(TIMEOUT_MS);
        static const QRegularExpression number(uR"(\d+(\.\d+){3})"_s);
        // Output such as "Google Chrome 131.0.6778.86" gives "131.0.6778.86". Without a match the
        // result is an empty string, not nullopt, because a program was found.
        return number.match(QString::fromUtf8(chrome.readAllStandardOutput())).captured();
    }
    return std::nullopt;
}

/// Checks the link that a running Chrome creates in its profile. The link's target contains the host name and the
/// process ID: "desk-4711".
bool is_profile_in_use(const QString& profile_folder) {
    const QString owner = QFileInfo(QFileInfo(profile_folder + u"/SingletonLock"_s).symLinkTarget()).fileName();
    bool is_number = false;
    // Taking the last part copes with dashes in the host name: "my-desk-4711" gives 4711. Without
    // a link the text is empty and the conversion fails.
    const qint64 pid = owner.section(u'-', -1).toLongLong(&is_number);
    return is_number && webdriver::ProcessGroup::is_running(pid);
}

bool must_disable_sandbox() { return geteuid() == 0; }

}  // namespace installed_chrome
