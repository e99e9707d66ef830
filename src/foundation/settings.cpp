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

/// Waits up to about five seconds for a locked settings file, longer than for other files. Until the file can be read,
/// the default settings apply: the saved listings are not loaded, and edits of designs could overwrite prices that the
/// user wants to keep.
void wait_until_readable(const QString& path) {
    const QDeadlineTimer end(5s);
    for (QFile file(path); !files::open_for_reading(file) && file.exists() && !end.hasExpired();) QThread::msleep(50);
}

}  // namespace

void repair_settings_file(const QString& path) {
    wait_until_readable(path);
    UserFile file(path);
    const std::optional<QByteArray> bytes = file.read();
    if (!bytes) return;
    const QByteArray lines = remove_invalid_lines(*bytes);
    if (lines == *bytes) return;
    file.mark_damaged(u"some of its lines are not valid settings"_s);
    file.write(lines);
}

void restore_if_deleted(QSettings& settings) {
    if (QFile::exists(settings.fileName())) return;
    for (const QString& key : settings.allKeys()) settings.setValue(key, settings.value(key));
}

bool write_settings(QSettings& settings) {
    restore_if_deleted(settings);
    const bool is_written = files::retry_while_locked([&settings] {
        settings.sync();
        // QSettings never resets its error status, so only a new object can tell whether the file is accessible now.
        QSettings checked(settings.fileName(), settings.format());
        checked.sync();
        return checked.status() != QSettings::AccessError;
    });
    // Cancel the automatic save that restore_if_deleted() may have triggered. Otherwise, if the file can't be written,
    // each automatic save would restore the values again and trigger the next one, in an endless loop.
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
    // Reject floating-point numbers, because 1.0 would otherwise be converted to "1" and count as true.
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
