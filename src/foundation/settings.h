#pragma once

#include <QSettings>
#include <QString>
#include <QVariant>

#include <type_traits>

/// Reads a boolean in every form in which one may have been stored; anything unclear gives the default.
bool read_bool_setting(const QSettings& settings, const QString& key, bool default_value = false);

/// To be called before anything opens the settings file. One with lines that the program never writes is kept aside,
/// and only the others stay.
void rescue_settings_file(const QString& path);

/// To be called before anything else opens the file of settings that are in use. All who have it open share what they
/// know, and of a file that was deleted meanwhile the next one would take over that there is nothing.
void put_back_if_deleted(QSettings& settings);

/// Writes what has changed to the file, and takes over what others have changed in it. False when that failed; it is
/// tried again with the next change.
bool write_settings(QSettings& settings);

/// The running program's settings. Qt writes by itself what has changed, a moment later: here, too, as write_settings()
/// does.
class UserSettings : public QSettings {
public:
    using QSettings::QSettings;

protected:
    bool event(QEvent* event) override;
};

/// A settings key with its type and default. Each stands once, in the room that owns it.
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
