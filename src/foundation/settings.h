#pragma once

#include <QSettings>
#include <QString>
#include <QVariant>

#include <type_traits>

/// Reads a boolean stored as a bool, as 1 or 0, or as a word such as "yes". Returns the default for any other value.
bool read_bool_setting(const QSettings& settings, const QString& key, bool default_value = false);

/// Removes invalid lines from the settings file and keeps a copy of the damaged file. Call this before QSettings reads
/// the file.
void repair_settings_file(const QString& path);

/// If the settings file was deleted, marks all cached values as changed, so that the next sync writes them again. Call
/// this before another QSettings object opens the file: all objects share one cache, which would then be emptied.
void restore_if_deleted(QSettings& settings);

/// Writes changed settings to the file and loads changes that other programs have made. Returns false on failure; the
/// next change triggers another attempt.
bool write_settings(QSettings& settings);

/// Settings of the running program. Saves changes automatically, like QSettings, but also restores a deleted settings
/// file and retries if another program has locked the file.
class UserSettings : public QSettings {
public:
    using QSettings::QSettings;

protected:
    bool event(QEvent* event) override;
};

/// Settings key with its type and default value. Define each key only once, in the module that owns it.
template <typename Value>
struct Setting {
    const char* key;
    Value default_value;

    Value read(const QSettings& settings) const {
        if constexpr (std::is_same_v<Value, bool>) {
            return read_bool_setting(settings, QString::fromLatin1(key), default_value);
        } else {
            QVariant stored = settings.value(QString::fromLatin1(key));
            return stored.isValid() && stored.convert(QMetaType::fromType<Value>()) ? stored.value<Value>()
                                                                                    : default_value;
        }
    }
    void write(QSettings& settings, const Value& value) const { settings.setValue(QString::fromLatin1(key), value); }
};
