#pragma once

#include <QHash>
#include <QSettings>
#include <QString>

enum class SecretState {
    None,
    Ok,
    Unreadable  ///< damaged, or encrypted on another computer or before this one was renamed
};

enum class ServiceKey { Gemini, DeepL, Search };

/// API keys of the web services, stored encrypted. Also reads keys that older versions stored as plain text. Caches
/// decrypted keys, because decryption is slow. Not thread-safe.
class ServiceKeys {
public:
    explicit ServiceKeys(QSettings& settings) : settings_(settings) {}

    QString read(ServiceKey key) const;  ///< empty if there is no key or it can't be decrypted
    SecretState state(ServiceKey key) const;

    /// Encrypts and stores a key. If encryption fails, keeps the old key and throws std::runtime_error.
    void store(ServiceKey key, const QString& text);
    void forget(ServiceKey key);

    static QString setting_name(ServiceKey key);

private:
    struct CachedKey {
        QString stored;  ///< text in the settings; may be plain text that an older version stored
        QString text;
    };
    const CachedKey& cached_key(ServiceKey key) const;

    QSettings& settings_;
    mutable QHash<ServiceKey, CachedKey> cache_;
};
