#include "foundation/endpoints.h"

#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr auto MARKETPLACE_HOST = "divav.amazon.com";
constexpr auto MARKETPLACE_DOMAIN = "amazon.com";  ///< parent domain of the marketplace and its sign-in pages

QString configured_address(const char* variable, const char* built_in) {
    QString value = qEnvironmentVariable(variable, QString::fromLatin1(built_in)).trimmed();
    while (value.endsWith(u'/')) value.chop(1);
    return value;
}

/// Returns the domain that the marketplace's host shares with its sign-in pages. If an environment variable has set
/// another host, returns that host unchanged.
QString domain_of(const QString& host) {
    return host == QLatin1StringView(MARKETPLACE_HOST) ? QString::fromLatin1(MARKETPLACE_DOMAIN) : host;
}

}  // namespace

namespace endpoints {

QString base_host() { return configured_address("VANTRELLE_MARKETPLACE_HOST", MARKETPLACE_HOST).toLower(); }

QString marketplace() { return u"https://"_s + base_host(); }

bool is_marketplace(const QString& address) {
    const QUrl marketplace_url(marketplace());
    const QUrl url(address);
    const QString domain = domain_of(marketplace_url.host());
    return url.scheme() == marketplace_url.scheme() && url.port() == marketplace_url.port() &&
           (url.host() == domain || url.host().endsWith(u'.' + domain));
}

QString gemini() { return configured_address("VANTRELLE_GEMINI_URL", "https://generativelanguage.googleapis.com"); }

QString deepl(bool free_plan) {
    return configured_address("VANTRELLE_DEEPL_URL",
                              free_plan ? "https://api-free.deepl.com" : "https://api.deepl.com");
}

QString search() { return configured_address("VANTRELLE_SEARCH_URL", "https://www.googleapis.com"); }

QString chrome() { return configured_address("VANTRELLE_CHROME_URL", "https://www.google.com/chrome"); }

QString chrome_driver() {
    return configured_address("VANTRELLE_CHROMEDRIVER_URL",
                              "https://googlechromelabs.github.io/chrome-for-testing/#stable");
}

QString vendor() { return configured_address("VANTRELLE_VENDOR_URL", VANTRELLE_VENDOR_URL); }

QString vendor_key() { return configured_address("VANTRELLE_VENDOR_KEY", VANTRELLE_VENDOR_KEY); }

QString support() { return configured_address("VANTRELLE_SUPPORT_EMAIL", VANTRELLE_SUPPORT_EMAIL); }

}  // namespace endpoints
