#pragma once

#include <QString>

/// The form in which logins and service keys are stored: readable on this computer only.
/// Each call derives a key, which takes about 30 ms.
struct SecureCredentialManager {
    /// The text to store; empty for an empty credential. Throws std::runtime_error when it cannot be encrypted:
    /// then store nothing.
    static QString encrypt_credential(const QString& credential);

    /// The credential. A text that never was encrypted comes back as it is, an encrypted one that this computer
    /// cannot read, or that was damaged, as the empty text. Never throws.
    static QString decrypt_credential(const QString& encrypted_credential);

    /// The same for a text that is known to have been encrypted: whatever cannot be read gives the empty text.
    static QString decrypt_only(const QString& encrypted_credential);
};
