#pragma once

#include "services/service_keys.h"

#include <QSettings>
#include <QString>

#include <optional>

/// Marketplace login, stored encrypted in the settings. Doesn't keep the decrypted login in memory. Not thread-safe.
class StoredLogin {
public:
    struct Login {
        QString email;
        QString password;
    };
    struct DecryptionResult {
        SecretState state = SecretState::None;  ///< Ok only if email and password can both be read
        Login login = {};                       ///< email and password, each empty if it can't be read
    };

    explicit StoredLogin(QSettings& settings) : settings_(settings) {}

    DecryptionResult read() const;

    /// Returns the login without decrypting it. Decryption is slow and can be done on another thread.
    Login encrypted() const;

    /// Decrypts the login for the automation. If that fails, prints the reason and returns std::nullopt. Thread-safe.
    static std::optional<Login> get_amazon_credentials(const Login& encrypted);

    /// Encrypts and stores the login. If encryption fails, keeps the old login and throws std::runtime_error.
    void save(const QString& email, const QString& password);
    void forget();

    static QStringList setting_names();

private:
    QSettings& settings_;
};
