#pragma once

#include <QString>

/// Encryption of stored logins and service keys with a MachineCipher for this computer. Each call derives its key
/// again, which takes about 30 ms.
struct SecureCredentialManager {
    /// Returns the encrypted credential, or an empty string for an empty credential. Throws std::runtime_error on
    /// failure; the caller must not store the plain text instead.
    static QString encrypt_credential(const QString& credential);

    /// Decrypts a stored credential. If that fails, returns an empty string for a text that looks encrypted according
    /// to MachineCipher::is_encrypted(), and returns any other text unchanged. Never throws.
    static QString decrypt_credential(const QString& encrypted_credential);

    /// Like decrypt_credential(), but returns an empty string if the stored text isn't encrypted.
    static QString decrypt_only(const QString& encrypted_credential);
};
