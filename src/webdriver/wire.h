#pragma once

#include "foundation/json.h"
#include "webdriver/element.h"
#include "webdriver/locator.h"

#include <QList>

/// Conversion of locators to WebDriver's JSON, and of elements from it.
namespace webdriver::wire {

inline constexpr auto ELEMENT_KEY = "element-6066-11e4-a52e-4f735466cecf";

Json to_json(const Locator& locator);
Element to_element(Session& session, const Json& reference);
QList<Element> to_elements(Session& session, const Json& references);

}  // namespace webdriver::wire
