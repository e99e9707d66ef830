#pragma once

#include <QByteArray>

/// Fernet tokens: AES-128-CBC, signed with HMAC-SHA256, written as URL-safe Base64.
namespace fernet {

inline constexpr int KEY_SIZE = 32;  ///< the first half signs, the second encrypts
inline constexpr int VECTOR_SIZE = 16;

QByteArray encrypt(const QByteArray& key, const QByteArray& plain, const QByteArray& vector, qint64 seconds);

/// Throws std::runtime_error for a token that was made with another key or has been altered. Its age is no matter.
QByteArray decrypt(const QByteArray& key, const QByteArray& token);

}  // namespace fernet
