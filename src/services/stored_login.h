#pragma once

#include "services/service_keys.h"

#include <QSettings>
#include <QString>

#include <functional>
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
        SecretState state = SecretState::None;
        Login login = {};  ///< empty unless the state is Ok
    };

    explicit StoredLogin(QSettings& settings) : settings_(settings) {}

    Stored read() const;

    /// What a card signs in with: both texts, or nothing and one line on the console that says why.
    std::optional<Login> get_amazon_credentials() const { return credentials_reader()(); }

    /// The same for a thread that may take its time: it holds the stored texts and decrypts them when it is called.
    std::function<std::optional<Login>()> credentials_reader() const;

    /// Throws std::runtime_error when a text cannot be encrypted; what was stored then stays.
    void save(const QString& email, const QString& password);
    void forget();

private:
    Login stored_texts() const;

    QSettings& settings_;
};
