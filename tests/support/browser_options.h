#pragma once

#include "webdriver/session.h"

#include <QDir>

#if defined(Q_OS_UNIX)
#include <unistd.h>
#endif

/// Returns options for a headless Chrome with a profile in the test's own home folder.
inline webdriver::Options headless_options() {
    webdriver::Options options;
    options.profile = QDir::homePath() + QStringLiteral("/profile");
    options.arguments = {QStringLiteral("--headless=new"),
                         QStringLiteral("--disable-gpu"),
                         QStringLiteral("--no-first-run"),
                         QStringLiteral("--disable-background-networking"),
                         QStringLiteral("--disable-component-update"),
                         QStringLiteral("--disable-sync"),
                         QStringLiteral("--disable-dev-shm-usage")};
    options.exclude_switches = {QStringLiteral("enable-logging")};
#if defined(Q_OS_UNIX)
    if (geteuid() == 0)
        options.arguments.append(QStringLiteral("--no-sandbox"));  // otherwise, Chrome won't start as root
#endif
    return options;
}
