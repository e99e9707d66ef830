/**
 * Enters texts into one language's section, except into locked fields. Returns the text of each field in the section,
 * and whether the field is locked.
 */
export function enterTexts(code, names, texts) {
  const isHidden = (element) => {
    const style = getComputedStyle(element);
    return style.display === "none" || style.visibility === "hidden";
  };
  // Returns whether the field would be visible if its section were open.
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

/** Sets the whole text at once, since ChromeDriver can't type emoji. An event makes the page accept the text. */
function setText(field, text) {
  // React overrides `value` on each field and ignores changes made through that property, so use the prototype's.
  const isSet = Reflect.set(Object.getPrototypeOf(field), "value", text, field);
  if (!isSet) field.value = text;
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/**
 * Restores lost texts right before the next click. Fields that still have their text are left alone, since the page
 * may count entering it again as an edit.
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
