#include "services/stored_secrets.h"

#include "services/service_keys.h"
#include "services/service_settings.h"
#include "services/stored_login.h"

#include <functional>

namespace {

/// Settings of one login or API key, including those that depend on it. Restoring a backup keeps or replaces all of
/// them together.
struct Secret {
    QStringList setting_names;
    std::function<SecretState(QSettings&)> state;
};

Secret secret_of(ServiceKey key, const QStringList& related_settings = {}) {
    return {QStringList(ServiceKeys::setting_name(key)) + related_settings,
            [key](QSettings& settings) { return ServiceKeys(settings).state(key); }};
}

QList<Secret> secrets() {
    return {{StoredLogin::setting_names(), [](QSettings& settings) { return StoredLogin(settings).read().state; }},
            secret_of(ServiceKey::Gemini,
                      {QString::fromLatin1(GEMINI_MODEL.key), QString::fromLatin1(AVAILABLE_MODELS.key)}),
            secret_of(ServiceKey::DeepL),
            secret_of(ServiceKey::Search, {QString::fromLatin1(SEARCH_CX_ID.key)})};
}

void copy(const QStringList& setting_names, const QSettings& from, QSettings& to) {
    for (const QString& name : setting_names) {
        if (from.contains(name))
            to.setValue(name, from.value(name));
        else
            to.remove(name);
    }
}

}  // namespace

namespace stored_secrets {

QStringList setting_names() {
    QStringList names;
    for (const Secret& secret : secrets()) names += secret.setting_names;
    return names;
}

void keep_local_secrets(QSettings& current, QSettings& restored) {
    for (const Secret& secret : secrets())
        if (secret.state(current) == SecretState::Ok || secret.state(restored) != SecretState::Ok)
            copy(secret.setting_names, current, restored);
}

}  // namespace stored_secrets
