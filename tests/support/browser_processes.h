#pragma once

#include "webdriver/process_group.h"

#include <QDir>
#include <QFile>
#include <QList>

#include <chrono>
#include <thread>

#include <unistd.h>

/// The processes that this test's browsers consist of, a browser itself first. Each test has a home folder of its own,
/// which their command lines name: other tests' browsers don't count.
inline QList<pid_t> browser_processes() {
    QList<pid_t> found;
    for (const QString& pid : QDir(QStringLiteral("/proc")).entryList({QStringLiteral("[0-9]*")}, QDir::Dirs)) {
        QFile command(QStringLiteral("/proc/%1/cmdline").arg(pid));
        const QByteArray text = command.open(QIODevice::ReadOnly) ? command.readAll() : QByteArray();
        // The crash reporter is in no group of ours; it ends by itself once its browser has.
        if (!text.contains(QDir::homePath().toUtf8() + '/') || text.contains("crashpad-handler") ||
            !webdriver::ProcessGroup::is_running(pid.toLongLong()))
            continue;
        const bool is_browser = text.contains("user-data-dir=") && !text.contains("--type=");
        found.insert(is_browser ? 0 : found.size(), pid.toInt());
    }
    return found;
}

/// The driver leads the group of all that it starts.
inline pid_t driver_process() { return getpgid(browser_processes().first()); }

inline bool is_every_browser_gone() {
    for (int i = 0; i < 100 && !browser_processes().isEmpty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return browser_processes().isEmpty();
}
