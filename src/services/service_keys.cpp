#include "services/service_keys.h"

#include "foundation/settings.h"
#include "services/secure_credential_manager.h"

namespace {

const Setting<QString>& setting(ServiceKey key) {
    static const Setting<QString> gemini{"GEMINI_API_KEY", {}};
    static const Setting<QString> deepl{"DEEPL_API_KEY", {}};
    static const Setting<QString> search{"SEARCH_API_KEY", {}};
    switch (key) {
        case ServiceKey::Gemini:
            return gemini;
        case ServiceKey::DeepL:
            return deepl;
        case ServiceKey::Search:
            break;
    }
    return search;
}

}  // namespace

QString ServiceKeys::setting_name(ServiceKey key) { return QString::fromLatin1(setting(key).key); }

const ServiceKeys::CachedKey& ServiceKeys::cached_key(ServiceKey key) const {
    CachedKey& cached = cache_[key];
    const QString stored = setting(key).read(settings_);
    if (stored != cached.stored) cached = {stored, SecureCredentialManager::decrypt_credential(stored)};
    return cached;
}

QString ServiceKeys::read(ServiceKey key) const { return cached_key(key).text; }

SecretState ServiceKeys::state(ServiceKey key) const {
    const CachedKey& cached = cached_key(key);
    if (cached.stored.isEmpty()) return SecretState::None;
    return cached.text.isEmpty() ? SecretState::Unreadable : SecretState::Ok;
}

void ServiceKeys::store(ServiceKey key, const QString& text) {
    const QString stored = SecureCredentialManager::encrypt_credential(text);
    setting(key).write(settings_, stored);
    cache_[key] = {stored, text};
}

void ServiceKeys::forget(ServiceKey key) {
    settings_.remove(setting_name(key));
    cache_.remove(key);
}
