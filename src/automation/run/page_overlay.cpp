#include "automation/run/page_overlay.h"

#include "automation/run/page_script.h"

using namespace Qt::StringLiterals;

QString close_overlay(webdriver::Session& browser, const webdriver::Element& covered) {
    return json::to_text(browser.execute_script(page_script(u"run/page_overlay.js"_s, u"closeOverlay"_s), {covered}));
}
