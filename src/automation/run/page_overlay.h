#pragma once

#include "webdriver/session.h"

/// Closes an overlay, such as a survey, that covers an element, if the overlay has a close button. Doesn't click
/// "No, thanks" if the overlay mentions cookies. If it finds no button to click on a cookie banner, returns the line of
/// the banner's text that mentions cookies, otherwise an empty string.
QString close_overlay(webdriver::Session& browser, const webdriver::Element& covered);
