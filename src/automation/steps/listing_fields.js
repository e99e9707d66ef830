/**
 * Enters texts into the fields of one language's section, and gives the text of each field that the page has and
 * whether it is locked. Locked fields are left alone.
 */
export function enterTexts(code, names, texts) {
  const isHidden = (element) => {
    const style = getComputedStyle(element);
    return style.display === "none" || style.visibility === "hidden";
  };
  // The section itself may be closed.
  const isVisibleInOpenSection = (field) => {
    for (let element = field; element && element.id !== code; element = element.parentElement)
      if (isHidden(element)) return false;
    return true;
  };
  return Object.fromEntries(
    names.flatMap((name) => {
      const fields = [...document.querySelectorAll(`div#${code} [formcontrolname="${name}"]`)];
      const field = fields.find(isVisibleInOpenSection) ?? fields[0];
      if (!field) return [];
      const locked = field.disabled || field.readOnly;
      if (name in texts && !locked) setText(field, texts[name]);
      return [[name, { text: field.value, locked }]];
    }),
  );
}

/** Sets the whole text at once, since typed keys would lose emoji. The page takes it over on the event. */
function setText(field, text) {
  // React defines a `value` of its own on each field and ignores what is set through that, so use the prototype's.
  const isSet = Reflect.set(Object.getPrototypeOf(field), "value", text, field);
  if (!isSet) field.value = text;
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/**
 * Enters lost texts again right before the next click. Fields that still have their text are left alone, since the page
 * would take it for an edit.
 */
export function keepTextsUntilClick(names, textsByLanguage) {
  const restoreTexts = () => {
    for (const [code, texts] of Object.entries(textsByLanguage)) {
      const fields = enterTexts(code, names, {});
      const lost = Object.entries(texts).filter(([name, text]) => name in fields && fields[name].text !== text);
      if (lost.length > 0) enterTexts(code, names, Object.fromEntries(lost));
    }
  };
  window.addEventListener("click", restoreTexts, { capture: true, once: true });
}
