#include "foundation/endpoints.h"

using namespace Qt::StringLiterals;

namespace {

QString address(const char* variable, const char* built_in) {
    QString value = qEnvironmentVariable(variable, QString::fromLatin1(built_in)).trimmed();
    while (value.endsWith(u'/')) value.chop(1);
    return value;
}

}  // namespace

namespace endpoints {

QString base_host() { return address("VANTRELLE_MARKETPLACE_HOST", "divav.amazon.com").toLower(); }

QString marketplace() { return u"https://"_s + base_host(); }

QString gemini() { return address("VANTRELLE_GEMINI_URL", "https://generativelanguage.googleapis.com"); }

QString deepl(bool free_plan) {
    return address("VANTRELLE_DEEPL_URL", free_plan ? "https://api-free.deepl.com" : "https://api.deepl.com");
}

QString search() { return address("VANTRELLE_SEARCH_URL", "https://www.googleapis.com"); }

QString chrome() { return address("VANTRELLE_CHROME_URL", "https://www.google.com/chrome"); }

QString chrome_driver() {
    return address("VANTRELLE_CHROMEDRIVER_URL", "https://googlechromelabs.github.io/chrome-for-testing/#stable");
}

QString maker() { return address("VANTRELLE_MAKER_URL", VANTRELLE_MAKER_URL); }

QString maker_key() { return address("VANTRELLE_MAKER_KEY", VANTRELLE_MAKER_KEY); }

QString support() { return address("VANTRELLE_SUPPORT_EMAIL", VANTRELLE_SUPPORT_EMAIL); }

}  // namespace endpoints
