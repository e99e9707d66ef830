#include "automation/run/page_overlay.h"

#include "automation/run/page_script.h"

using namespace Qt::StringLiterals;

QString close_cover(webdriver::Session& browser, const webdriver::Element& covered) {
    return json::to_text(browser.execute_script(page_script(u"run/page_cover.js"_s, u"closeOverlay"_s), {covered}));
}
