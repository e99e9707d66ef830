#pragma once

#include "webdriver/session.h"

/// Closes what lies over an element, such as a survey, where that has a button for it. Nothing there is answered. Gives
/// the words of a question about cookies that stays.
QString close_cover(webdriver::Session& browser, const webdriver::Element& covered);
