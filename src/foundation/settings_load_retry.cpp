#include "foundation/settings_load_retry.h"

#include "foundation/settings.h"

#include <QFile>

#include <chrono>

using namespace std::chrono_literals;

SettingsLoadRetry::SettingsLoadRetry(QSettings& settings) : settings_(settings) {
    connect(&timer_, &QTimer::timeout, this, &SettingsLoadRetry::retry);
    if (settings.status() == QSettings::AccessError) timer_.start(1s);
}

/// Loads the settings unless the file is still locked. Checks that first, because repair_settings_file() and
/// write_settings() would wait for a locked file and block the GUI.
void SettingsLoadRetry::retry() {
    const QString path = settings_.fileName();
    if (QFile::exists(path) && !QFile(path).open(QIODevice::ReadOnly)) return;
    repair_settings_file(path);
    if (!write_settings(settings_)) return;
    timer_.stop();
    emit loaded();
}
