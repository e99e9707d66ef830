#include "services/machine_cipher.h"

#include "foundation/clock.h"
#include "services/fernet.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <QCryptographicHash>
#include <QStringDecoder>
#include <QStringEncoder>

#include <stdexcept>

namespace {

constexpr int SALT_SIZE = 32;
constexpr int ITERATIONS = 100'000;
constexpr int MAX_SECRET_LENGTH = 120;  // longer texts count as encrypted: encryption returns at least 176 characters

QByteArray random_bytes(int size) {
    QByteArray bytes(size, Qt::Uninitialized);
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), size) != 1)
        throw std::runtime_error("The system could not generate random numbers.");
    return bytes;
}

struct Parts {
    QByteArray salt;
    QByteArray token;
};

Parts split(const QString& stored) {
    const auto decoded = QByteArray::fromBase64Encoding(stored.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    if (!decoded || decoded.decoded.size() <= SALT_SIZE) throw std::runtime_error("The text is not encrypted.");
    return {decoded.decoded.first(SALT_SIZE), decoded.decoded.sliced(SALT_SIZE)};
}

}  // namespace

MachineCipher::EncryptionInputs MachineCipher::EncryptionInputs::generate() {
    const auto now = std::chrono::floor<std::chrono::seconds>(clock_time::now());
    return {random_bytes(SALT_SIZE), random_bytes(fernet::IV_SIZE), now.time_since_epoch().count()};
}

MachineCipher::MachineCipher(const MachineNames& machine)
    : passphrase_(QCryptographicHash::hash((machine.host + machine.machine + machine.system).toUtf8(),
                                           QCryptographicHash::Sha256)
                      .toHex()) {}

QByteArray MachineCipher::generate_key(const QByteArray& salt) const {
    QByteArray key(fernet::KEY_SIZE, Qt::Uninitialized);
    const int done = PKCS5_PBKDF2_HMAC(passphrase_.constData(), static_cast<int>(passphrase_.size()),
                                       reinterpret_cast<const unsigned char*>(salt.constData()),
                                       static_cast<int>(salt.size()), ITERATIONS, EVP_sha256(),
                                       static_cast<int>(key.size()), reinterpret_cast<unsigned char*>(key.data()));
    if (done != 1) throw std::runtime_error("The encryption key could not be derived.");
    return key;
}

QString MachineCipher::encrypt(const QString& text, const EncryptionInputs& inputs) const {
    QStringEncoder to_utf8(QStringEncoder::Utf8, QStringEncoder::Flag::Stateless);
    const QByteArray plain = to_utf8(text);
    // An unpaired surrogate would be stored as a replacement character, which would change the password.
    if (to_utf8.hasError()) throw std::runtime_error("The text contains a character that cannot be stored.");
    const QByteArray token = fernet::encrypt(generate_key(inputs.salt), plain, inputs.iv, inputs.timestamp);
    return QString::fromLatin1((inputs.salt + token).toBase64());
}

QString MachineCipher::decrypt(const QString& stored) const {
    const auto [salt, token] = split(stored);
    QStringDecoder from_utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = from_utf8(fernet::decrypt(generate_key(salt), token));
    if (from_utf8.hasError()) throw std::runtime_error("The decrypted data is not valid text.");
    return text;
}

bool MachineCipher::is_encrypted(const QString& stored) {
    if (stored.size() > MAX_SECRET_LENGTH) return true;
    const QByteArray token = QByteArray::fromBase64(stored.toUtf8()).mid(SALT_SIZE);
    return token.startsWith("gAAAA");  // Base64 of a token's version and the first bytes of its timestamp
}
