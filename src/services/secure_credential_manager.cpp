#include "services/secure_credential_manager.h"

#include "foundation/console.h"
#include "services/machine_cipher.h"

using namespace Qt::StringLiterals;

QString SecureCredentialManager::encrypt_credential(const QString& credential) {
    if (credential.isEmpty()) return credential;
    try {
        return MachineCipher(machine_names()).encrypt(credential);
    } catch (const std::exception& error) {
        console::print(u"Encryption error: "_s + QString::fromUtf8(error.what()));
        throw;
    }
}

QString SecureCredentialManager::decrypt_credential(const QString& encrypted_credential) {
    const QString credential = decrypt_only(encrypted_credential);
    // If decryption fails, return the stored text only if it isn't encrypted. Otherwise, encrypted text would be used
    // as a password or key.
    const bool is_plain_text = credential.isEmpty() && !MachineCipher::is_encrypted(encrypted_credential);
    return is_plain_text ? encrypted_credential : credential;
}

QString SecureCredentialManager::decrypt_only(const QString& encrypted_credential) {
    if (encrypted_credential.isEmpty()) return {};
    try {
        return MachineCipher(machine_names()).decrypt(encrypted_credential);
    } catch (const std::exception& error) {
        console::print(u"Decryption error: "_s + QString::fromUtf8(error.what()));
        return {};
    }
}
