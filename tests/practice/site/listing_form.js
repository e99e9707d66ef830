// The texts: a section for each language, and the question whether the marketplace shall translate.

import { element, later, modes, settings, withTwin } from "./page.js";

const { OddField } = modes;

const fields = [
  ["brandName", "Brand name", "input"],
  ["title", "Title of the design", "input"],
  ["featureBullet1", "First feature bullet", "textarea"],
  ["featureBullet2", "Second feature bullet", "textarea"],
  ["description", "Product description", "textarea"],
];

/** Gives the section, and the languages that belong into it. */
export function listingForm(design, catalogue) {
  const others = Object.keys(catalogue.languages).filter((code) => code !== settings.language);
  const languages = [settings.language, ...others].map((code) => languageSection(code, catalogue.languages[code], design));
  const section =
    element("section", { class: "panel design-details" }, element("h2", {}, "Design details"), translation(design));
  return { section, languages };
}

function translation(design) {
  const choice = (id, label, answer) => {
    const radio = element("input", { type: "radio", name: "translation", id, onchange: () => (design.translation = answer) });
    radio.checked = design.translation === answer;
    return element("label", {}, radio, label);
  };
  return element("fieldset", { class: "translation" },
    element("legend", {}, "Shall we translate your texts?"),
    choice("translation-request-yes", "Yes, translate them", true),
    choice("translation-request-no", "No, I write them myself", false));
}

/** A field's text counts from its "input" event on, which the section hears because it bubbles. */
function languageSection(code, name, design) {
  const texts = (design.texts[code] ??= Object.fromEntries(fields.map(([key]) => [key, ""])));
  const inputs = fields.map(([key, label, tag]) => {
    const input = element(tag, { formcontrolname: key, placeholder: "" });
    input.value = texts[key];
    if (settings.controls_texts) control(input, () => texts[key]);
    if (settings.odd_fields[`${code} ${key}`]) makeOdd(input, settings.odd_fields[`${code} ${key}`]);
    return element("label", {}, label, withTwin(input));
  });
  const body = element("div", { id: code, class: "collapse" }, inputs);
  body.addEventListener("input", ({ target }) => {
    if (!target.hidden) texts[target.getAttribute("formcontrolname")] = target.value;
  });

  const button = element("button", { "aria-controls": code, "aria-expanded": "false" }, name);
  button.addEventListener("click", () => {
    const isOpen = body.classList.toggle("show");
    button.setAttribute("aria-expanded", isOpen);
  });
  return element("div", { class: "language" }, element("div", { id: `${code}-header` }, button), body);
}

/** The form believes that it knows what a script sets through the field itself, and soon draws its own text again. */
function control(input, ownText) {
  const { get, set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(input), "value");
  let known = input.value;
  Object.defineProperty(input, "value", { get, set: (text) => set.call(input, (known = text)) });
  input.addEventListener("input", (event) => {
    if (input.value !== known) return (known = input.value);
    event.stopImmediatePropagation();
    later().then(() => (input.value = ownText()));
  });
}

/** "night-cat.png" may well be one. */
export function suggestTitle(section, fileName) {
  const title = section.querySelector("[formcontrolname=title]:not([hidden])");
  title.value ||= fileName.replace(/\.[^.]*$/, "");
  title.dispatchEvent(new Event("input", { bubbles: true }));
}

/** A field that doesn't simply take what it gets. */
function makeOdd(input, oddity) {
  const old = input.value;
  const changes = {
    [OddField.ReadOnly]: () => (input.readOnly = true),
    [OddField.Truncates]: () => input.addEventListener("input", () => (input.value = input.value.slice(0, 10))),
    [OddField.Composes]: () => input.addEventListener("input", () => (input.value = input.value.normalize())),
    [OddField.Refuses]: () => input.addEventListener("input", () => (input.value = old)),
  };
  changes[oddity]();
}
