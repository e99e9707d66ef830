#include "webdriver/wire.h"

namespace webdriver::wire {

Json to_json(const Locator& locator) {
    return {{"using", json::from_text(locator.strategy)}, {"value", json::from_text(locator.value)}};
}

Element to_element(Session& session, const Json& reference) {
    return {session, json::to_text(reference.at(ELEMENT_KEY))};
}

QList<Element> to_elements(Session& session, const Json& references) {
    QList<Element> elements;
    elements.reserve(static_cast<qsizetype>(references.size()));
    for (const Json& reference : references) elements.append(to_element(session, reference));
    return elements;
}

}  // namespace webdriver::wire
