#include "foundation/settings.h"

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
