/**
 * Closes an overlay, such as a survey, that covers an element, if the overlay has a close button. Returns an empty
 * string after clicking that button. Otherwise, returns the line of the overlay's text that mentions cookies, if any.
 */
export function closeOverlay(covered) {
  // Start with the element that is visible at the center of the covered one. The whole overlay is its outermost
  // ancestor that doesn't contain the covered element.
  const area = covered.getBoundingClientRect();
  let overlay = document.elementFromPoint(area.left + area.width / 2, area.top + area.height / 2);
  if (!overlay || overlay.contains(covered) || covered.contains(overlay)) return;
  while (!overlay.parentElement.contains(covered)) overlay = overlay.parentElement;

  const isVisible = (element) => element.getClientRects().length > 0;
  const dialogs = [...document.querySelectorAll('dialog, [role="dialog"], [role="alertdialog"]')].filter(isVisible);
  // If the overlay is only an empty backdrop, its text is in a separate dialog element.
  const lines = (overlay.innerText?.trim() ? [overlay] : dialogs).flatMap((element) => element.innerText.split("\n"));
  const question = lines.find((line) => /cookie|クッキー/i.test(line))?.trim();

  const closingNames = new RegExp(
    "^(×|✕|close|skip|dismiss|not now|later|no,? thanks|no,? thank you|schließen|überspringen|" +
      "später|nein,? danke|fermer|passer|plus tard|non,? merci|chiudi|salta|più tardi|no,? grazie|cerrar|omitir|" +
      "más tarde|no,? gracias|閉じる|スキップ|後で|いいえ、結構です)[.!]?$",
    "i",
  );
  // "No, thanks" closes a survey, but in a cookie banner, it refuses cookies. That decision is up to the user.
  const isRefusal = (name) => /^(no\b|non\b|nein|いいえ)/i.test(name);
  const closes = (name) => closingNames.test(name) && !(question && isRefusal(name));
  const nameOf = (control) => (control.getAttribute("aria-label") || control.textContent).trim();
  const controls = [...overlay.querySelectorAll('button, a, [role="button"]')];
  const button = controls.find((control) => closes(nameOf(control)));
  button?.click();
  return button ? "" : question;
}
