#include "automation/run/page_cover.h"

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
    // What shades a page may have no words of its own, but a dialog beside it.
    const isShown = part => part.getClientRects().length > 0;
    const dialogs = [...document.querySelectorAll('dialog, [role="dialog"], [role="alertdialog"]')].filter(isShown);
    const lines = (cover.innerText?.trim() ? [cover] : dialogs).flatMap(part => part.innerText.split('\n'));
    const question = lines.find(line => /cookie|クッキー/i.test(line))?.trim();
    // "No, thanks" only closes a survey, but answers such a question.
    const isClosing = name => closing.test(name) && !(question && /^(no\b|non\b|nein|いいえ)/i.test(name));
    const button = [...cover.querySelectorAll('button, a, [role="button"]')].find(control => isClosing(nameOf(control)));
    button?.click();
    return button ? '' : question;
)";

}  // namespace

QString close_cover(webdriver::Session& browser, const webdriver::Element& covered) {
    return json::to_text(browser.execute_script(QString::fromUtf8(CLOSE_COVER), {covered}));
}
