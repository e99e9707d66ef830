// Editor of a single product: a <dimension-editor> for garments and drinkware, a <div> for accessories. The program
// recognizes an accessory's editor by the <price-editor> elements in it.

import { colorPicker } from "./color_picker.js";
import { boxes, delay, element, modes, settings, showOneByOne, withHiddenDuplicate } from "./page.js";
import { printEditor } from "./print_editor.js";
import { priceLock } from "./saved_design.js";

const { PriceLock } = modes;

const REUSABLE = "flowcheckbox, colorcheckbox, price-editor, price-editor input";
let reusable = []; // elements of the previous editor that the next one can still reuse

/** Returns the editor and a function that updates the artwork shown in it. `previous` is the open editor, if any. If it is
 * of the same kind, it shows the new product in the same elements, as with common UI libraries. */
export function productEditor(offer, product, design, catalog, artworkChanged, previous) {
  const isAccessory = offer.group === "accessory";
  const tag = isAccessory ? "div" : "dimension-editor";
  const isReused = previous?.matches(`${tag}:has(price-editor)`); // the prices appear last
  const editor = isReused ? previous : element(tag, { class: "editor" });
  reusable = isReused ? [...editor.querySelectorAll(REUSABLE)] : [];
  const paint = () => editor.style.setProperty("--product-color", productColor(offer, product));
  const print = printEditor(offer, product, design, artworkChanged);
  paint();
  const parts = [
    print.part,
    ...(isAccessory ? [colorPicker(product, design, offer.settings.background_color, paint)] : []),
    ...(offer.fit_types.length > 1 ? [part("Fit types", boxes({}, () => offer.fit_types.map((fit) => fitBox(fit, product))))] : []),
    ...(offer.colors.length > 0 ? [part("Colors", boxes({}, () => offer.colors.map((color) => colorBox(color, product, paint))))] : []),
    priceFields(offer, product, catalog)];
  editor.replaceChildren(element("h3", {}, offer.title));
  if (isReused) editor.append(...parts);
  else showOneByOne(editor, parts);
  return { editor, showArtwork: print.showArtwork };
}

/** Creates an element like element(), or gives one of the previous editor its attributes, events and children. */
function reusedElement(tag, attributes, ...children) {
  const created = element(tag, attributes, ...children);
  const reused = reusable.find(({ localName }) => localName === tag);
  if (!reused) return created;
  reusable.splice(reusable.indexOf(reused), 1);
  reused.getAttributeNames().forEach((name) => reused.removeAttribute(name));
  created.getAttributeNames().forEach((name) => reused.setAttribute(name, created.getAttribute(name)));
  for (const event of ["onclick", "oninput", "onblur"]) reused[event] = created[event];
  reused.replaceChildren(...created.childNodes);
  return reused;
}

/** Returns the CSS color of the product: its background color or its first selected color. */
const productColor = (offer, product) =>
  product.background_color || offer.colors.find(({ name }) => product.colors.includes(name))?.css[0] || "transparent";

const part = (title, content) => element("div", { class: "part" }, element("h4", {}, title), content);

/** Adds a text to a list, or removes it if the list already contains it. Returns whether it was added. */
function toggle(list, text) {
  const index = list.indexOf(text);
  if (index < 0) list.push(text);
  else list.splice(index, 1);
  return index < 0;
}

function fitBox(fit, product) {
  const icon = element("i", {});
  const show = (isChecked) => (icon.className = `sci-icon sci-check-box${isChecked ? "" : "-outline-blank"}`);
  show(product.fit_types.includes(fit));
  return reusedElement("flowcheckbox", { class: `${fit.toLowerCase()}-checkbox fit`, onclick: () => show(toggle(product.fit_types, fit)) },
    icon, fit);
}

/** Returns a color's checkbox, with a class such as "kelly_green-checkbox". If checked, its icon is "sci-check". */
function colorBox(color, product, paint) {
  const token = color.name.toLowerCase().replaceAll(" ", "_");
  const [first, second = first] = color.css;
  const icon = element("i", {});
  const show = (isChecked) => (icon.className = isChecked ? "sci-icon sci-check" : "sci-icon");
  show(product.colors.includes(color.name));
  return reusedElement("colorcheckbox",
    {
      class: `${token}-checkbox color`, title: color.name,
      style: `background: linear-gradient(135deg, ${first} 50%, ${second} 50%)`,
      onclick: () => {
        show(toggle(product.colors, color.name));
        paint();
      },
    },
    icon);
}

/** Returns the price section, whose fields may appear after a delay. */
function priceFields(offer, product, catalog) {
  const fields = part("Prices", []);
  const show = () => fields.append(...product.markets.map((market) => priceEditor(market, offer, product, catalog)));
  if (settings.conversion_delay > 0) followUsPrice(fields, offer, product, catalog);
  if (settings.price_delay > 0) delay(settings.price_delay).then(show);
  else show();
  return fields;
}

/** Converts the US price to all other markets whenever it is typed. */
function followUsPrice(fields, offer, product, catalog) {
  const convert = () => {
    const factor = product.prices.US / offer.settings.prices.US;
    for (const market of product.markets.filter((each) => each !== "US")) {
      product.prices[market] = (offer.settings.prices[market] * factor).toFixed(2);
      const amount = fields.querySelector(`[data-market=${market}] input:not([hidden])`);
      if (amount) amount.value = shownPrice(product.prices[market], market, catalog);
    }
  };
  fields.addEventListener("input", ({ target }) => {
    if (target.closest("[data-market=US]")) delay(settings.conversion_delay).then(convert);
  });
}

const shownPrice = (price, market, catalog) =>
  settings.formats_prices ? formatted(price, catalog.markets[market].language) : price;

/** Returns a market's price field. The price is stored on "input" events. */
function priceEditor(market, offer, product, catalog) {
  const { domain, symbol } = catalog.markets[market];
  product.prices[market] ??= offer.settings.prices[market];
  const shown = (price) => shownPrice(price, market, catalog);
  const lock = priceLock(offer.id, market);
  const store = () => {
    if (lock) return;
    if (settings.digits_only && market === "JP") amount.value = amount.value.replace(/\D/g, "");
    product.prices[market] = amount.value;
  };
  const amount = reusedElement("input", {
    formcontrolname: "amount", placeholder: "", oninput: store,
    disabled: lock === PriceLock.Disabled, readonly: lock === PriceLock.ReadOnly,
    onblur: settings.formats_prices && (() => (amount.value = shown(product.prices[market]))),
  });
  amount.value = shown(product.prices[market]);
  if (settings.default_prices_time > 0) {
    const price = product.prices[market];
    amount.value = shown(offer.settings.prices[market]);
    delay(settings.default_prices_time).then(() => {
      product.prices[market] = price;
      if (amount.oninput === store) amount.value = shown(price); // otherwise, the field belongs to another product now
    });
  }
  return reusedElement("price-editor", { "data-market": market }, element("strong", {}, domain), element("span", {}, symbol), withHiddenDuplicate(amount));
}

/** Formats a price as usual in the market's language: "2,500", "21,50". */
const formatted = (price, language) =>
  Number(price).toLocaleString(language, { minimumFractionDigits: Number.isInteger(Number(price)) ? 0 : 2 });
