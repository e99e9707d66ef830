/*
 * Builds and opens Fernet tokens. encrypt() joins version, timestamp, IV and ciphertext, signs all
 * of it and encodes the result as Base64; decrypt() undoes this in reverse and checks the
 * signature before it decrypts. One half of the key is used by signature(), the other by aes().
 * Failures surface as std::runtime_error.
 */
#include "services/fernet.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <QMessageAuthenticationCode>
#include <QtEndian>

#include <memory>
#include <stdexcept>

namespace {

constexpr char VERSION = '\x80';
constexpr int HEADER_SIZE = 1 + 8;  // version and timestamp
constexpr int SIGNATURE_SIZE = 32;
constexpr int BLOCK_SIZE = 16;

enum class Direction { Decrypt, Encrypt };

const unsigned char* raw(const QByteArray& bytes) { return reinterpret_cast<const unsigned char*>(bytes.constData()); }

QByteArray signature(const QByteArray& key, const QByteArray& content) {
    return QMessageAuthenticationCode::hash(content, key.first(fernet::KEY_SIZE / 2), QCryptographicHash::Sha256);
}

QByteArray aes(Direction direction, const QByteArray& key, const QByteArray& iv, const QByteArray& input) {
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    const QByteArray encryption_key = key.last(fernet::KEY_SIZE / 2);
    // Padding adds 1 to 16 bytes on encryption, so one spare block is enough: 16 bytes of input
    // become 32.
    QByteArray output(input.size() + BLOCK_SIZE, Qt::Uninitialized);
    auto* const out = reinterpret_cast<unsigned char*>(output.data());
    int length = 0;
    int rest = 0;
    // The chain stops at the first failure. On decryption, the final step also fails if the input
    // is not made of whole blocks or its padding is wrong.
    const bool done = context &&
                      EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, raw(encryption_key), raw(iv),
                                        direction == Direction::Encrypt ? 1 : 0) == 1 &&
                      EVP_CipherUpdate(context.get(), out, &length, raw(input), static_cast<int>(input.size())) == 1 &&
                      EVP_CipherFinal_ex(context.get(), out + length, &rest) == 1;
    if (!done) throw std::runtime_error("Encryption or decryption failed.");
    output.truncate(length + rest);
    return output;
}

}  // namespace

namespace fernet {

// `iv` must have exactly IV_SIZE bytes, because decrypt() cuts it out at a fixed offset and
// length.
QByteArray encrypt(const QByteArray& key, const QByteArray& plain, const QByteArray& iv, qint64 timestamp) {
    QByteArray token(HEADER_SIZE, VERSION);
    qToBigEndian(timestamp, token.data() + 1);
    token += iv + aes(Direction::Encrypt, key, iv, plain);
    token += signature(key, token);
    return token.toBase64(QByteArray::Base64UrlEncoding);
}

QByteArray decrypt(const QByteArray& key, const QByteArray& token) {
    const auto decoded =
        QByteArray::fromBase64Encoding(token, QByteArray::Base64UrlEncoding | QByteArray::AbortOnBase64DecodingErrors);
    const QByteArray& bytes = decoded.decoded;
    // The shortest token has 9 + 16 + 16 + 32 = 73 bytes, since even an empty text is padded to
    // one block. The size must be checked before bytes[0] is read.
    if (!decoded || bytes.size() < HEADER_SIZE + IV_SIZE + BLOCK_SIZE + SIGNATURE_SIZE || bytes[0] != VERSION)
        throw std::runtime_error("The encrypted text is incomplete or invalid.");

    const QByteArray content = bytes.chopped(SIGNATURE_SIZE);
    const QByteArray expected = signature(key, content);
    // Compares in constant time, so that the duration does not reveal how many bytes match.
    if (CRYPTO_memcmp(expected.constData(), bytes.constData() + content.size(), SIGNATURE_SIZE) != 0)
        throw std::runtime_error("The text was altered or was encrypted on another computer.");
    return aes(Direction::Decrypt, key, content.mid(HEADER_SIZE, IV_SIZE), content.mid(HEADER_SIZE + IV_SIZE));
}

}  // namespace fernet
