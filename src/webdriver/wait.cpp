#include "webdriver/wait.h"

#include "webdriver/session.h"

using namespace Qt::StringLiterals;

namespace webdriver {

WaitTimeout Wait::timeout(const QString& awaited) const {
    const double seconds = std::chrono::duration<double>(limit).count();
    const QString time = seconds == 1 ? u"1 second"_s : u"%1 seconds"_s.arg(seconds);
    return WaitTimeout(u"%1 did not appear within %2."_s.arg(awaited, time));
}

std::optional<Element> present(Session& session, const Locator& locator) { return session.find_element(locator); }

std::optional<Element> visible(Session& session, const Locator& locator) {
    // Check all matches, since pages may also contain hidden copies of a visible element.
    for (const Element& element : session.find_elements(locator))
        if (element.is_displayed()) return element;
    return std::nullopt;
}

std::optional<Element> clickable(Session& session, const Locator& locator) {
    const std::optional<Element> element = visible(session, locator);
    return element && element->is_enabled() ? element : std::nullopt;
}

}  // namespace webdriver
