#pragma once

#include <QByteArray>

/// Fernet tokens: AES-128-CBC, signed with HMAC-SHA256, written as URL-safe Base64.
namespace fernet {

inline constexpr int KEY_SIZE = 32;  ///< in bytes; the first half is the signing key, the second the encryption key
inline constexpr int IV_SIZE = 16;

/// Encrypts `plain` and returns the token. `timestamp` is in seconds since 1970.
QByteArray encrypt(const QByteArray& key, const QByteArray& plain, const QByteArray& iv, qint64 timestamp);

/// Decrypts a token of any age. Throws std::runtime_error if the key is wrong or the token has been altered.
QByteArray decrypt(const QByteArray& key, const QByteArray& token);

}  // namespace fernet
