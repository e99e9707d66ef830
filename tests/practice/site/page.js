// What all pages share: making elements, and how this visit behaves.

/** Asking for a name that doesn't exist is an error: `undefined` would only make the site kinder than a test wants it. */
const strict = (values) =>
  new Proxy(values, {
    get: (target, name) => {
      if (!(name in target)) throw new Error(`The practice marketplace has no "${String(name)}".`);
      return target[name];
    },
  });

export const settings = strict(await (await fetch("/api/page")).json());

/** The names of what a setting can be: `modes.BoxMark.Icon`. */
export const modes = strict(Object.fromEntries(Object.entries(settings.modes).map(([name, values]) => [name, strict(values)])));

// Some of what the pages show can be left out on demand. An observer sees new elements before anybody else does.
const leaveOut = () => settings.missing.forEach((selector) => document.querySelectorAll(selector).forEach((e) => e.remove()));
if (settings.missing.length > 0) new MutationObserver(leaveOut).observe(document, { childList: true, subtree: true });

/** Resolves when the next part of a page may appear: nothing on the real site is there at once either. */
export const later = (milliseconds = settings.element_delay) => new Promise((done) => setTimeout(done, milliseconds));

/** Adds the parts of something one after the other, as the real site draws them. */
export async function showInTurn(holder, parts) {
  for (const part of parts) {
    await later();
    holder.append(part);
  }
}

/** A message box that stands in the way of what has just appeared. The page notes that it was closed. */
export function interrupt() {
  if (!settings.alert) return;
  setTimeout(() => {
    alert(settings.alert);
    document.body.dataset.alerts = Number(document.body.dataset.alerts ?? 0) + 1;
  });
}

/** element("button", { id: "save", onclick: save }, "Save"). An attribute that is null, undefined or false is left out. */
export function element(tag, attributes = {}, ...children) {
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null || value === undefined || value === false) continue;
    if (name.startsWith("on")) made.addEventListener(name.slice(2), value);
    else made.setAttribute(name, value === true ? "" : value);
  }
  made.append(...children.flat().filter((child) => child !== null && child !== undefined));
  return made;
}

/** Some sites have a hidden field of the same name before the one that people see. */
export const withTwin = (input) => {
  const twin = settings.hidden_twins ? input.cloneNode() : null;
  if (twin) twin.hidden = true;
  return [twin, input];
};

/** A group of boxes. Some sites draw all of them anew whenever one is clicked. */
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
