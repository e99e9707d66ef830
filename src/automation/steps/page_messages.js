/** The messages that the page shows now. */
export function readMessages() {
  // Pages mark messages for screen readers.
  const elements = document.querySelectorAll(
    '[role="alert"], [role="status"], [aria-live="polite"], [aria-live="assertive"]',
  );
  const isVisible = (element) => element.getClientRects().length > 0;
  const messages = [...elements].filter(isVisible).map((element) => element.innerText);
  // Some pages leave it to the browser, which focuses an invalid field and shows a message beside it.
  const field = document.activeElement;
  const name = field?.labels?.[0]?.innerText || field?.getAttribute("aria-label") || field?.placeholder;
  if (field?.willValidate && !field.validity.valid)
    messages.push(`${name ? `${name}: ` : ""}${field.validationMessage}`);
  return messages.map((message) => message.replace(/\s+/g, " ").trim()).filter(Boolean);
}
