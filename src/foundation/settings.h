#pragma once

#include <QSettings>
#include <QString>
#include <QVariant>

/// Reads a boolean in every form in which one may have been stored; anything unclear gives the default.
bool read_bool_setting(const QSettings& settings, const QString& key, bool default_value = false);

/// A settings key with its type and default. Each stands once, in the room that owns it.
template <typename Value>
struct Setting {
    const char* key;
    Value default_value;

    Value read(const QSettings& settings) const {
        if constexpr (std::is_same_v<Value, bool>) {
            return read_bool_setting(settings, QString::fromLatin1(key), default_value);
        } else {
            const QVariant stored = settings.value(QString::fromLatin1(key));
            return stored.isValid() && stored.canConvert<Value>() ? stored.value<Value>() : default_value;
        }
    }
    void write(QSettings& settings, const Value& value) const { settings.setValue(QString::fromLatin1(key), value); }
};
