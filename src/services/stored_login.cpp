#include "services/stored_login.h"

#include "foundation/console.h"
#include "foundation/settings.h"
#include "services/secure_credential_manager.h"

#include <future>

using namespace Qt::StringLiterals;

namespace {

const Setting<QString> AMAZON_EMAIL{"AMAZON_EMAIL", {}};
const Setting<QString> AMAZON_PASSWORD{"AMAZON_PASSWORD", {}};

/// Encrypts or decrypts email and password in parallel, because each takes about 30 ms.
StoredLogin::Login convert(QString (*cipher)(const QString&), const StoredLogin::Login& login) {
    auto password = std::async(std::launch::async, cipher, login.password);
    QString email = cipher(login.email);
    return {std::move(email), password.get()};
}

StoredLogin::DecryptionResult decrypt(const StoredLogin::Login& stored) {
    const bool is_plain_text = stored.email.contains(u'@');  // encrypted texts contain no "@"
    const StoredLogin::Login login = convert(
        is_plain_text ? &SecureCredentialManager::decrypt_credential : &SecureCredentialManager::decrypt_only, stored);
    if (stored.email.isEmpty() || stored.password.isEmpty()) return {SecretState::None, login};
    const bool is_complete = !login.email.isEmpty() && !login.password.isEmpty();
    return {is_complete ? SecretState::Ok : SecretState::Unreadable, login};
}

}  // namespace

StoredLogin::DecryptionResult StoredLogin::read() const { return decrypt(encrypted()); }

StoredLogin::Login StoredLogin::encrypted() const {
    return {AMAZON_EMAIL.read(settings_), AMAZON_PASSWORD.read(settings_)};
}

std::optional<StoredLogin::Login> StoredLogin::get_amazon_credentials(const Login& encrypted) {
    try {
        const auto [state, login] = decrypt(encrypted);
        if (state == SecretState::Ok) return login;
        console::print(state == SecretState::None
                           ? u"[DEBUG] FAILED: Encrypted email or password not found in settings."_s
                           : u"[DEBUG] FAILED: Decryption failed. The retrieved data might be invalid."_s);
    } catch (const std::exception& error) {
        console::print(u"[DEBUG] FAILED: An unexpected error occurred while retrieving credentials: "_s +
                       QString::fromUtf8(error.what()));
    }
    return std::nullopt;
}

void StoredLogin::save(const QString& email, const QString& password) {
    const Login stored = convert(&SecureCredentialManager::encrypt_credential, {email.trimmed(), password});
    AMAZON_EMAIL.write(settings_, stored.email);
    AMAZON_PASSWORD.write(settings_, stored.password);
}

void StoredLogin::forget() {
    for (const QString& name : setting_names()) settings_.remove(name);
}

QStringList StoredLogin::setting_names() {
    return {QString::fromLatin1(AMAZON_EMAIL.key), QString::fromLatin1(AMAZON_PASSWORD.key)};
}
