#include "foundation/settings_load_retry.h"

#include "foundation/settings.h"

#include <QFile>

#include <chrono>

using namespace std::chrono_literals;

LateSettings::LateSettings(QSettings& settings) : settings_(settings) {
    connect(&timer_, &QTimer::timeout, this, &LateSettings::look_again);
    if (settings.status() == QSettings::AccessError) timer_.start(1s);
}

/// Asking whether the file can be opened costs nothing. All else would wait for it, and the window with it.
void LateSettings::look_again() {
    const QString path = settings_.fileName();
    if (QFile::exists(path) && !QFile(path).open(QIODevice::ReadOnly)) return;
    rescue_settings_file(path);
    if (!write_settings(settings_)) return;
    timer_.stop();
    emit arrived();
}
