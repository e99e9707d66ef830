export function readMessages() {
  // Recognize messages by the attributes that announce them to screen readers.
  const elements = document.querySelectorAll(
    '[role="alert"], [role="status"], [aria-live="polite"], [aria-live="assertive"]',
  );
  const isVisible = (element) => element.getClientRects().length > 0;
  const messages = [...elements].filter(isVisible).map((element) => element.innerText);
  // Some pages rely on the browser's validation, which focuses an invalid field and shows a message next to it.
  const field = document.activeElement;
  const name = field?.labels?.[0]?.innerText || field?.getAttribute("aria-label") || field?.placeholder;
  if (field?.willValidate && !field.validity.valid)
    messages.push(`${name ? `${name}: ` : ""}${field.validationMessage}`);
  return messages.map((message) => message.replace(/\s+/g, " ").trim()).filter(Boolean);
}
