#pragma once

#include <QHash>
#include <QSettings>
#include <QString>

enum class SecretState {
    None,
    Ok,
    Unreadable  ///< stored by another computer, or before this one got a new name
};

enum class ServiceKey { Gemini, DeepL, Search };

/// The keys of the web services, stored encrypted. Keys that an older version stored as plain text are read as well.
/// Decrypting takes time, so a key is remembered while its stored text stays the same. GUI thread only.
class ServiceKeys {
public:
    explicit ServiceKeys(QSettings& settings) : settings_(settings) {}

    QString read(ServiceKey key) const;  ///< empty when there is none or it cannot be read
    SecretState state(ServiceKey key) const;

    /// Throws std::runtime_error when the key cannot be encrypted; the stored one then stays.
    void store(ServiceKey key, const QString& text);
    void forget(ServiceKey key);

    static QString setting_name(ServiceKey key);

private:
    struct Memory {
        QString stored;
        QString text;
    };
    const Memory& look_up(ServiceKey key) const;

    QSettings& settings_;
    mutable QHash<ServiceKey, Memory> memory_;
};
