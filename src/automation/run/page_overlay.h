#pragma once

#include "webdriver/session.h"

/// Closes an overlay that covers an element, such as a survey, if it has a close button. Never accepts or refuses
/// cookies. Returns the question of a cookie banner that stays open, otherwise an empty string.
QString close_overlay(webdriver::Session& browser, const webdriver::Element& covered);
