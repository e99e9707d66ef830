#include "automation/run/plain_reason.h"

#include "foundation/ordered_map.h"
#include "webdriver/error.h"

using namespace Qt::StringLiterals;

QString plain_reason(const std::exception& error) {
    static const OrderedMap<QString> REASONS{
        {u"element click intercepted"_s, u"Something on the page is covering it."_s},
        {u"element not interactable"_s, u"It is hidden or disabled on the page."_s},
        {u"no such element"_s, u"It is not on the page."_s},
        {u"stale element reference"_s, u"The page has changed in the meantime."_s},
        {u"tab crashed"_s, u"The page has crashed in the browser."_s},
        {u"timeout"_s, u"The page did not load in time."_s},
        {u"script timeout"_s, u"The page did not respond in time."_s},
        {u"javascript error"_s, u"The page is not structured as expected."_s},
    };
    const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error);
    return REASONS.value(failure ? failure->code() : QString(), QString::fromUtf8(error.what()));
}

QString page_timeout_message(int page_load_timeout_ms) {
    return u"The marketplace's page did not load within %1 seconds. If your connection is slow, increase \"Page Load "
           "Timeout\" under Settings > Advanced Settings."_s.arg(page_load_timeout_ms / 1000);
}
