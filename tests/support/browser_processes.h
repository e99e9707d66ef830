#pragma once

#include "webdriver/process_group.h"

#include <QDir>
#include <QFile>
#include <QList>

#include <chrono>
#include <thread>

#include <unistd.h>

/// Returns the processes of this test's browsers, main processes first. Identifies them by the test's own home folder
/// in their command lines, which excludes the browsers of other tests.
inline QList<pid_t> browser_processes() {
    QList<pid_t> found;
    for (const QString& pid : QDir(QStringLiteral("/proc")).entryList({QStringLiteral("[0-9]*")}, QDir::Dirs)) {
        QFile command(QStringLiteral("/proc/%1/cmdline").arg(pid));
        const QByteArray text = command.open(QIODevice::ReadOnly) ? command.readAll() : QByteArray();
        // Ignore the crash reporter: it runs outside the driver's process group and exits after its browser.
        if (!text.contains(QDir::homePath().toUtf8() + '/') || text.contains("crashpad-handler") ||
            !webdriver::ProcessGroup::is_running(pid.toLongLong()))
            continue;
        const bool is_browser = text.contains("user-data-dir=") && !text.contains("--type=");
        found.insert(is_browser ? 0 : found.size(), pid.toInt());
    }
    return found;
}

/// Returns the driver's process ID, which is also the ID of its browsers' process group.
inline pid_t driver_process() { return getpgid(browser_processes().first()); }

/// Waits up to ten seconds for all browsers of this test to exit. Returns whether they have.
inline bool wait_for_browsers_to_exit() {
    for (int i = 0; i < 100 && !browser_processes().isEmpty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return browser_processes().isEmpty();
}
