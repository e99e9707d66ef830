#pragma once

#include "services/service_keys.h"

#include <QSettings>
#include <QString>

#include <optional>

/// The marketplace login in the settings, encrypted. The settings page writes it, the automation queue reads it.
/// No copy of the plain texts is kept. GUI thread only.
class StoredLogin {
public:
    struct Login {
        QString email;
        QString password;
    };
    struct Stored {
        SecretState state = SecretState::None;  ///< Ok only when both texts are there
        Login login = {};                       ///< what of it can be read
    };

    explicit StoredLogin(QSettings& settings) : settings_(settings) {}

    Stored read() const;

    /// The texts as they are stored, for a thread that may take its time to decrypt them.
    Login encrypted() const;

    /// What a card signs in with: both texts, or nothing and one line on the console that says why. For any thread.
    static std::optional<Login> get_amazon_credentials(const Login& encrypted);

    /// Throws std::runtime_error when a text cannot be encrypted; what was stored then stays.
    void save(const QString& email, const QString& password);
    void forget();

    static QStringList setting_names();

private:
    QSettings& settings_;
};
