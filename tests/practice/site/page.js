// Helpers for all pages, and the settings with which this page was loaded.

/** Makes reading an unknown property an error. Otherwise, a misspelled setting would silently have no effect. */
const strict = (values) =>
  new Proxy(values, {
    get: (target, name) => {
      if (!(name in target)) throw new Error(`The practice marketplace has no setting or mode "${String(name)}".`);
      return target[name];
    },
  });

export const settings = strict(await (await fetch("/api/page")).json());

/** Possible values of the settings, by enum: `modes.BoxMark.Icon`. */
export const modes = strict(Object.fromEntries(Object.entries(settings.modes).map(([name, values]) => [name, strict(values)])));

// Removes the elements that the test wants to be missing. The mutation observer calls this before they are visible.
const removeMissing = () => settings.missing.forEach((selector) => document.querySelectorAll(selector).forEach((e) => e.remove()));
if (settings.missing.length > 0) new MutationObserver(removeMissing).observe(document, { childList: true, subtree: true });

/** Resolves after a delay, by default the one before new elements appear. */
export const delay = (milliseconds = settings.element_delay) => new Promise((done) => setTimeout(done, milliseconds));

/** Time that sections and dialogs take to open or close. */
export const animationTime = 3 * settings.element_delay;

/** Adds elements one after the other with delays, as the real site does. */
export async function showOneByOne(parent, parts) {
  for (const part of parts) {
    await delay();
    parent.append(part);
  }
}

/** Shows the alert that a test has set, if any. The `data-alerts` attribute counts how many were closed. */
export function showAlert() {
  if (!settings.alert) return;
  setTimeout(() => {
    alert(settings.alert);
    document.body.dataset.alerts = Number(document.body.dataset.alerts ?? 0) + 1;
  });
}

/** Creates an element: element("button", { id: "save", onclick: save }, "Save"). Omits null, undefined and false attributes. */
export function element(tag, attributes = {}, ...children) {
  const created = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null || value === undefined || value === false) continue;
    if (name.startsWith("on")) created[name] = value;
    else created.setAttribute(name, value === true ? "" : value);
  }
  created.append(...children.flat().filter((child) => child !== null && child !== undefined));
  return created;
}

/** Returns the field, preceded by a hidden one of the same name if the site has such duplicates. */
export const withHiddenDuplicate = (input) => {
  if (!settings.hidden_duplicates) return [input];
  const duplicate = input.cloneNode();
  duplicate.hidden = true;
  return [duplicate, input];
};

/** Returns a group of checkboxes. If `redraws_boxes` is set, replaces all of them whenever one is clicked. */
export function boxes(attributes, draw) {
  const group = element("div", attributes);
  const show = () => group.replaceChildren(...draw());
  show();
  const isBox = ({ target }) => target.closest("flowcheckbox, colorcheckbox");
  if (settings.redraws_boxes) document.addEventListener("click", (event) => isBox(event) && setTimeout(show));
  return group;
}

export function header() {
  return element("header", { class: "top" },
    element("a", { class: "brand", href: "/" }, "Practice marketplace"),
    element("a", { class: "create", href: "/designs/new" }, "Create"),
    settings.decoys ? element("input", { name: "email", placeholder: "Our news by email" }) : null,
    element("span", { class: "seller" }, settings.email));
}
