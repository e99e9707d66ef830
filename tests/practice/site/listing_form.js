// Listing texts: a section for each language, and an option to have the marketplace translate them.

import { languageSections } from "./language_sections.js";
import { delay, element, modes, settings, withHiddenDuplicate } from "./page.js";

const { OddField } = modes;

const fields = [
  ["brandName", "Brand name", "input"],
  ["title", "Title of the design", "input"],
  ["featureBullet1", "First feature bullet", "textarea"],
  ["featureBullet2", "Second feature bullet", "textarea"],
  ["description", "Product description", "textarea"],
];

/** Returns the form's section, the sections of the languages, which the caller adds to it, and a function that suggests
 * a title. */
export function listingForm(design, catalog) {
  const others = Object.keys(catalog.languages).filter((code) => code !== settings.language);
  const contents = [settings.language, ...others].map((code) => textFields(code, design));
  const section =
    element("section", { class: "panel design-details" }, element("h2", {}, "Design details"), translation(design));
  return {
    section,
    languages: languageSections(contents, catalog.languages),
    suggestTitle: (fileName) => suggestTitle(contents[0], fileName),
  };
}

function translation(design) {
  const choice = (id, label, answer) => {
    const radio = element("input", { type: "radio", name: "translation", id, onchange: () => (design.translation = answer) });
    radio.checked = design.translation === answer;
    return element("label", {}, radio, label);
  };
  return element("fieldset", { class: "translation" },
    element("legend", {}, "Should we translate your texts?"),
    choice("translation-request-yes", "Yes, translate them", true),
    choice("translation-request-no", "No, I write them myself", false));
}

/** Returns a language's fields. Typed texts are stored on "input" events, which bubble up from the fields. */
function textFields(code, design) {
  const texts = (design.texts[code] ??= Object.fromEntries(fields.map(([key]) => [key, ""])));
  const inputs = fields.map(([key, label, tag]) => {
    const input = element(tag, { formcontrolname: key, placeholder: "" });
    input.value = texts[key];
    if (design.id && settings.texts_delay > 0) showTextLate(input, () => texts[key]);
    if (settings.controls_texts) revertScriptedTexts(input, () => texts[key]);
    if (settings.odd_fields[`${code} ${key}`]) applyOddity(input, settings.odd_fields[`${code} ${key}`]);
    return element("label", {}, label, withHiddenDuplicate(input));
  });
  const storeText = ({ target }) => {
    if (!target.hidden) texts[target.getAttribute("formcontrolname")] = target.value;
  };
  return element("div", { id: code, oninput: storeText }, inputs);
}

/** Leaves the field empty until the page has loaded the design's texts, but keeps what the user types until then. */
function showTextLate(input, storedText) {
  input.value = "";
  delay(settings.texts_delay).then(() => (input.value = storedText()));
}

/** Reverts texts that a script has set through the field's own `value` property, as React's controlled inputs do. */
function revertScriptedTexts(input, storedText) {
  const { get, set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(input), "value");
  let known = input.value;
  Object.defineProperty(input, "value", { get, set: (text) => set.call(input, (known = text)) });
  input.addEventListener("input", (event) => {
    if (input.value !== known) {
      known = input.value;
      return;
    }
    event.stopImmediatePropagation();
    delay().then(() => (input.value = storedText()));
  });
}

/** Suggests the file name without its extension as the title, unless a title has been entered. */
function suggestTitle(content, fileName) {
  const title = content.querySelector("[formcontrolname=title]:not([hidden])");
  title.value ||= fileName.replace(/\.[^.]*$/, "");
  title.dispatchEvent(new Event("input", { bubbles: true }));
}

/** Makes a field change or reject its input. */
function applyOddity(input, oddity) {
  const initialText = input.value;
  const changes = {
    [OddField.ReadOnly]: () => (input.readOnly = true),
    [OddField.Truncates]: () => input.addEventListener("input", () => (input.value = input.value.slice(0, 10))),
    [OddField.Composes]: () => input.addEventListener("input", () => (input.value = input.value.normalize())),
    [OddField.Refuses]: () => input.addEventListener("input", () => (input.value = initialText)),
  };
  changes[oddity]();
}
