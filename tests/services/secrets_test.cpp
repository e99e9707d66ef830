#include "services/machine_cipher.h"
#include "services/secure_credential_manager.h"
#include "services/service_keys.h"
#include "services/stored_login.h"
#include "services/stored_secrets.h"

#include <gtest/gtest.h>

#include <QSettings>
#include <QTemporaryDir>

#include <numeric>

using namespace Qt::StringLiterals;

namespace {

const MachineNames PC{u"PC-01"_s, u"x86_64"_s, u"Linux"_s};
const MachineNames OTHER_PC{u"PC-02"_s, u"x86_64"_s, u"Linux"_s};
const QString HALF_A_CHARACTER{QChar(0xD83D)};  // half of a surrogate pair, which can't be stored

QByteArray counted_bytes(int size) {
    QByteArray bytes(size, '\0');
    std::iota(bytes.begin(), bytes.end(), '\0');
    return bytes;
}

void set_or_remove(QSettings& settings, const QString& key, const QString& value) {
    if (value.isEmpty())
        settings.remove(key);
    else
        settings.setValue(key, value);
}

class Secrets : public testing::Test {
protected:
    QString stored(const char* key) const { return settings.value(QLatin1StringView(key)).toString(); }
    void put(const char* key, const QString& text) { settings.setValue(QLatin1StringView(key), text); }

    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.ini"_s), QSettings::IniFormat};
};

}  // namespace

TEST(MachineCipher, KeepsFormatOfStoredLogins) {
    const QString expected =
        u"AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh9nQUFBQUFBZHdKNndBQUVDQXdRRkJnY0lDUW9MREEwT0QwanV2alRZU1pJSm9M"
        "bC1EYmo1RVlEcjdwdzc5Smk5di1uQkdrR3dXX3dYTHlrWnJ5Sm96SDhfRHhVUm4zeHZvMk5oYzB5SS1pNEhwQm0xdGNIZm5YND0="_s;
    const MachineCipher::EncryptionInputs inputs{counted_bytes(32), counted_bytes(16), 499162800};
    EXPECT_EQ(MachineCipher(PC).encrypt(u"seller@example.com"_s, inputs), expected);
    EXPECT_EQ(MachineCipher(PC).decrypt(expected), u"seller@example.com"_s);
    EXPECT_TRUE(MachineCipher::is_encrypted(expected));
    EXPECT_THROW(MachineCipher(OTHER_PC).decrypt(expected), std::runtime_error);
}

TEST(SecureCredentialManager, EncryptsDifferentlyEachTimeAndDecrypts) {
    const struct {
        QString credential;
        int stored_length;
    } cases[] = {{u""_s, 0}, {u" "_s, 176}, {u"0123456789abcdef"_s, 204}, {u"pässwörd 猫😀"_s, 204}};
    for (const auto& [credential, stored_length] : cases) {
        const QString stored = SecureCredentialManager::encrypt_credential(credential);
        EXPECT_EQ(stored.size(), stored_length);
        EXPECT_EQ(SecureCredentialManager::decrypt_credential(stored), credential);
        EXPECT_EQ(SecureCredentialManager::encrypt_credential(credential) == stored, credential.isEmpty());
    }
}

TEST(SecureCredentialManager, NeverReturnsEncryptedTextAsCredential) {
    const QString foreign = MachineCipher(OTHER_PC).encrypt(u"seller@example.com"_s);
    QByteArray altered =
        QByteArray::fromBase64(SecureCredentialManager::encrypt_credential(u"seller@example.com"_s).toLatin1());
    altered[60] = altered[60] == 'A' ? 'B' : 'A';
    const QString whole = SecureCredentialManager::encrypt_credential(u"seller@example.com"_s);
    const struct {
        QString stored;
        QString read;
    } cases[] = {
        {u"seller@example.com"_s, u"seller@example.com"_s},  // stored as plain text by an older version
        {u"bGV0bWVpbg=="_s, u"bGV0bWVpbg=="_s},
        {foreign, {}},
        {QString::fromLatin1(altered.toBase64()), {}},
        {QString(whole).replace(20, 1, u'!'), {}},
        {whole.chopped(9), {}},
        {whole.first(70), {}},
    };
    for (const auto& [stored, read] : cases)
        EXPECT_EQ(SecureCredentialManager::decrypt_credential(stored), read) << stored.toStdString();
}

TEST_F(Secrets, ServiceKeysAreEncryptedAndFollowTheirSettings) {
    ServiceKeys keys(settings);
    EXPECT_EQ(keys.state(ServiceKey::Gemini), SecretState::None);

    keys.store(ServiceKey::Gemini, u"AIzaSecret"_s);
    EXPECT_TRUE(MachineCipher::is_encrypted(stored("GEMINI_API_KEY")));
    EXPECT_EQ(keys.read(ServiceKey::Gemini), u"AIzaSecret"_s);
    EXPECT_EQ(ServiceKeys(settings).read(ServiceKey::Gemini), u"AIzaSecret"_s);
    EXPECT_TRUE(keys.read(ServiceKey::DeepL).isEmpty());

    put("GEMINI_API_KEY", u"AIzaOldPlainKey"_s);  // as after restoring an older version's backup
    EXPECT_EQ(keys.read(ServiceKey::Gemini), u"AIzaOldPlainKey"_s);

    put("GEMINI_API_KEY", MachineCipher(OTHER_PC).encrypt(u"AIzaSecret"_s));
    EXPECT_TRUE(keys.read(ServiceKey::Gemini).isEmpty());
    EXPECT_EQ(keys.state(ServiceKey::Gemini), SecretState::Unreadable);

    keys.forget(ServiceKey::Gemini);
    EXPECT_EQ(keys.state(ServiceKey::Gemini), SecretState::None);
    EXPECT_FALSE(settings.contains(u"GEMINI_API_KEY"_s));
}

TEST_F(Secrets, AreNotStoredIfEncryptionFails) {
    ServiceKeys keys(settings);
    keys.store(ServiceKey::DeepL, u"good:fx"_s);
    EXPECT_THROW(keys.store(ServiceKey::DeepL, HALF_A_CHARACTER), std::runtime_error);
    EXPECT_EQ(keys.read(ServiceKey::DeepL), u"good:fx"_s);

    StoredLogin login(settings);
    EXPECT_THROW(login.save(u"new@example.com"_s, HALF_A_CHARACTER), std::runtime_error);
    EXPECT_TRUE(stored("AMAZON_EMAIL").isEmpty());
}

TEST_F(Secrets, LoginInPlainTextIsRecognizedByItsEmail) {
    const StoredLogin login(settings);
    const QString cipher_text = SecureCredentialManager::encrypt_credential(u"secret"_s);
    const struct {
        QString email, password;
        SecretState state;
    } cases[] = {
        {u"seller@example.com"_s, u"secret"_s, SecretState::Ok},
        {u"seller@example.com"_s, QString(cipher_text).replace(90, 1, u'!'), SecretState::Unreadable},
        {cipher_text, u"short rest of a damaged text"_s, SecretState::Unreadable},
        {u"c2hvcnQgcmVzdA=="_s, cipher_text, SecretState::Unreadable},
    };
    for (const auto& [email, password, state] : cases) {
        put("AMAZON_EMAIL", email);
        put("AMAZON_PASSWORD", password);
        EXPECT_EQ(login.read().state, state) << email.toStdString();
        EXPECT_EQ(StoredLogin::get_amazon_credentials(login.encrypted()).has_value(), state == SecretState::Ok);
    }
}

TEST_F(Secrets, LoginIsCompleteOrMissing) {
    StoredLogin login(settings);
    EXPECT_EQ(login.read().state, SecretState::None);

    login.save(u" seller@example.com "_s, u" pass word "_s);
    const auto credentials = StoredLogin::get_amazon_credentials(login.encrypted());
    ASSERT_TRUE(credentials);
    EXPECT_EQ(credentials->email, u"seller@example.com"_s);
    EXPECT_EQ(credentials->password, u" pass word "_s);
    EXPECT_FALSE(stored("AMAZON_PASSWORD").contains(u"pass"_s));

    const QString password = stored("AMAZON_PASSWORD");
    put("AMAZON_PASSWORD", MachineCipher(OTHER_PC).encrypt(u"secret"_s));
    EXPECT_EQ(login.read().state, SecretState::Unreadable);
    EXPECT_EQ(login.read().login.email, u"seller@example.com"_s);
    EXPECT_FALSE(StoredLogin::get_amazon_credentials(login.encrypted()));

    put("AMAZON_PASSWORD", password);
    settings.remove(u"AMAZON_EMAIL"_s);
    EXPECT_EQ(login.read().state, SecretState::None);
    EXPECT_FALSE(StoredLogin::get_amazon_credentials(login.encrypted()));

    login.forget();
    EXPECT_TRUE(settings.allKeys().isEmpty());
}

TEST_F(Secrets, ThatWorkHereAreKeptOnRestore) {
    const QString own = SecureCredentialManager::encrypt_credential(u"own@example.com"_s);
    const QString older = SecureCredentialManager::encrypt_credential(u"older@example.com"_s);
    const QString foreign = MachineCipher(OTHER_PC).encrypt(u"foreign@example.com"_s);
    const struct {
        QString current, restored, expected;
    } cases[] = {
        {own, foreign, own}, {{}, older, older}, {{}, foreign, {}}, {foreign, older, older}, {foreign, {}, foreign},
    };
    QSettings restored(folder.filePath(u"restored.ini"_s), QSettings::IniFormat);
    for (const auto& [in_current, in_restored, expected] : cases) {
        for (const QString& name : stored_secrets::setting_names()) {
            set_or_remove(settings, name, in_current);
            set_or_remove(restored, name, in_restored);
        }
        stored_secrets::keep_local_secrets(settings, restored);
        for (const QString& name : stored_secrets::setting_names()) {
            EXPECT_EQ(restored.value(name).toString(), expected) << name.toStdString();
            EXPECT_EQ(restored.contains(name), !expected.isEmpty());
        }
    }
}
