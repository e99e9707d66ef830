#include "foundation/settings.h"

#include "foundation/files.h"
#include "foundation/settings_repair.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEvent>
#include <QFile>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Longer than other files are waited for: with the defaults in place of the user's settings, the listings would seem
/// lost and prices go online that the user holds back.
void wait_until_readable(const QString& path) {
    const QDeadlineTimer end(5s);
    for (QFile file(path); !files::open_to_read(file) && file.exists() && !end.hasExpired();) QThread::msleep(50);
}

}  // namespace

void rescue_settings_file(const QString& path) {
    wait_until_readable(path);
    UserFile file(path);
    const std::optional<QByteArray> bytes = file.read();
    if (!bytes) return;
    const QByteArray lines = settings_lines(*bytes);
    if (lines == *bytes) return;
    file.mark_damaged(u"some of its lines are no settings"_s);
    file.write(lines);
}

void put_back_if_deleted(QSettings& settings) {
    if (QFile::exists(settings.fileName())) return;
    for (const QString& key : settings.allKeys()) settings.setValue(key, settings.value(key));
}

bool write_settings(QSettings& settings) {
    put_back_if_deleted(settings);
    const bool is_written = files::patiently([&settings] {
        settings.sync();
        // The object in use keeps its first error for ever, so another one is asked.
        QSettings witness(settings.fileName(), settings.format());
        witness.sync();
        return witness.status() != QSettings::AccessError;
    });
    // What was put back has asked for one more write. Where none works, that one would put it back again, for ever.
    QCoreApplication::removePostedEvents(&settings, QEvent::UpdateRequest);
    return is_written;
}

bool UserSettings::event(QEvent* event) {
    if (event->type() != QEvent::UpdateRequest) return QSettings::event(event);
    write_settings(*this);
    return true;
}

bool read_bool_setting(const QSettings& settings, const QString& key, bool default_value) {
    const QVariant stored = settings.value(key);
    if (stored.typeId() == QMetaType::Bool) return stored.toBool();
    // A fraction is no truth value, though 1.0 would print as "1".
    if (stored.typeId() == QMetaType::Double || stored.typeId() == QMetaType::Float) return default_value;

    const QString text = stored.toString().trimmed().toLower();
    for (const QLatin1StringView word :
         {QLatin1StringView("true"), QLatin1StringView("1"), QLatin1StringView("yes"), QLatin1StringView("on")})
        if (text == word) return true;
    for (const QLatin1StringView word :
         {QLatin1StringView("false"), QLatin1StringView("0"), QLatin1StringView("no"), QLatin1StringView("off")})
        if (text == word) return false;
    return default_value;
}
