#pragma once

#include <QString>

/// Encryption of stored logins and service keys, which can be decrypted only on the same computer. Each call derives a
/// key, which takes about 30 ms.
struct SecureCredentialManager {
    /// Returns the encrypted credential, or an empty string for an empty credential. Throws std::runtime_error on
    /// failure; the caller must not store the plain text instead.
    static QString encrypt_credential(const QString& credential);

    /// Decrypts a stored credential. Returns plain text unchanged. Returns an empty string if the encrypted text is
    /// damaged or comes from another computer. Never throws.
    static QString decrypt_credential(const QString& encrypted_credential);

    /// Like decrypt_credential(), but returns an empty string if the stored text isn't encrypted.
    static QString decrypt_only(const QString& encrypted_credential);
};
