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
    if (encrypted_credential.isEmpty()) return encrypted_credential;
    try {
        return MachineCipher(machine_names()).decrypt(encrypted_credential);
    } catch (const std::exception& error) {
        console::print(u"Decryption error: "_s + QString::fromUtf8(error.what()));
        // Cipher text must never pass for the secret: it would be typed into a sign-in page.
        return MachineCipher::is_encrypted(encrypted_credential) ? QString() : encrypted_credential;
    }
}
