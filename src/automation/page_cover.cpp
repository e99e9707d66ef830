#include "automation/page_cover.h"

namespace {

/// The cover is the largest part of the page around its uppermost element that doesn't hold the covered one, too.
constexpr auto CLOSE_COVER = R"(
    const [covered] = arguments;
    const area = covered.getBoundingClientRect();
    let cover = document.elementFromPoint(area.left + area.width / 2, area.top + area.height / 2);
    if (!cover || cover.contains(covered) || covered.contains(cover)) return;
    while (!cover.parentElement.contains(covered)) cover = cover.parentElement;
    const closing = new RegExp('^(×|✕|close|skip|dismiss|not now|later|no,? thanks|no,? thank you|schließen|überspringen|' +
        'später|nein,? danke|fermer|passer|plus tard|non,? merci|chiudi|salta|più tardi|no,? grazie|cerrar|omitir|' +
        'más tarde|no,? gracias|閉じる|スキップ|後で|いいえ、結構です)[.!]?$', 'i');
    const nameOf = control => (control.getAttribute('aria-label') || control.textContent).trim();
    [...cover.querySelectorAll('button, a, [role="button"]')].find(control => closing.test(nameOf(control)))?.click();
)";

}  // namespace

void close_cover(webdriver::Session& browser, const webdriver::Element& covered) {
    browser.execute_script(QString::fromUtf8(CLOSE_COVER), {covered});
}
