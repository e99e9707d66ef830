// The editor of one product. Garments and drinkware have a <dimension-editor>; accessories show their parts alone, so
// there a <price-editor> is the sign that the editor is open.

import { colorPicker } from "./color_picker.js";
import { boxes, element, later, modes, settings, showInTurn, withTwin } from "./page.js";
import { printEditor } from "./print_editor.js";
import { priceLock } from "./saved_design.js";

const { PriceLock } = modes;

/** Gives the editor and a function that shows changed artwork in it. */
export function productEditor(offer, product, design, catalogue, artworkChanged) {
  const isAccessory = offer.group === "accessory";
  const editor = element(isAccessory ? "div" : "dimension-editor", { class: "editor" });
  const paint = () => editor.style.setProperty("--product-color", productColor(offer, product));
  const print = printEditor(offer, product, design, artworkChanged);
  paint();
  editor.append(element("h3", {}, offer.title));
  showInTurn(editor, [
    print.part,
    ...(isAccessory ? [colorPicker(product, paint)] : []),
    ...(offer.fit_types.length > 1 ? [part("Fit types", boxes({}, () => offer.fit_types.map((fit) => fitBox(fit, product))))] : []),
    ...(offer.colors.length > 0 ? [part("Colours", boxes({}, () => offer.colors.map((color) => colorBox(color, product, paint))))] : []),
    priceFields(offer, product, catalogue)]);
  return { editor, showArtwork: print.showArtwork };
}

/** Its background colour, or the first of its ticked colours. */
const productColor = (offer, product) =>
  product.background_color || offer.colors.find(({ name }) => product.colors.includes(name))?.css[0] || "transparent";

const part = (title, content) => element("div", { class: "part" }, element("h4", {}, title), content);

/** Takes a text out of a list or puts it in. Gives whether it is in now. */
function toggle(list, text) {
  const index = list.indexOf(text);
  if (index < 0) list.push(text);
  else list.splice(index, 1);
  return index < 0;
}

function fitBox(fit, product) {
  const icon = element("i", {});
  const show = (ticked) => (icon.className = `sci-icon sci-check-box${ticked ? "" : "-outline-blank"}`);
  show(product.fit_types.includes(fit));
  return element("flowcheckbox", { class: `${fit.toLowerCase()}-checkbox fit`, onclick: () => show(toggle(product.fit_types, fit)) },
    icon, fit);
}

/** "Kelly Green" has the first class "kelly_green-checkbox". Only a ticked box has an icon named "sci-check". */
function colorBox(color, product, paint) {
  const token = color.name.toLowerCase().replaceAll(" ", "_");
  const [first, second = first] = color.css;
  const icon = element("i", {});
  const show = (ticked) => (icon.className = ticked ? "sci-icon sci-check" : "sci-icon");
  show(product.colors.includes(color.name));
  return element("colorcheckbox",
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

/** They may come after everything else. */
function priceFields(offer, product, catalogue) {
  const fields = part("Prices", []);
  const show = () => fields.append(...product.markets.map((market) => priceEditor(market, offer, product, catalogue)));
  if (settings.conversion > 0) followUsPrice(fields, offer, product, catalogue);
  if (settings.price_delay > 0) later(settings.price_delay).then(show);
  else show();
  return fields;
}

/** Each time that somebody types the US price, the site works out all others. */
function followUsPrice(fields, offer, product, catalogue) {
  const convert = () => {
    const factor = product.prices.US / offer.settings.prices.US;
    for (const market of product.markets.filter((each) => each !== "US")) {
      product.prices[market] = (offer.settings.prices[market] * factor).toFixed(2);
      const amount = fields.querySelector(`[data-market=${market}] input:not([hidden])`);
      if (amount) amount.value = shownPrice(product.prices[market], market, catalogue);
    }
  };
  fields.addEventListener("input", ({ target }) => {
    if (target.closest("[data-market=US]")) later(settings.conversion).then(convert);
  });
}

const shownPrice = (price, market, catalogue) =>
  settings.formats_prices ? formatted(price, catalogue.markets[market].language) : price;

/** One for each market. The price is what was typed when the last "input" event came. */
function priceEditor(market, offer, product, catalogue) {
  const { domain, symbol } = catalogue.markets[market];
  product.prices[market] ??= offer.settings.prices[market];
  const shown = (price) => shownPrice(price, market, catalogue);
  const lock = priceLock(offer.id, market);
  const amount = element("input", {
    formcontrolname: "amount", placeholder: "", value: shown(product.prices[market]),
    disabled: lock === PriceLock.Disabled, readonly: lock === PriceLock.ReadOnly,
  });
  amount.addEventListener("input", () => {
    if (lock) return;
    if (settings.digits_only && market === "JP") amount.value = amount.value.replace(/\D/g, "");
    product.prices[market] = amount.value;
  });
  if (settings.own_prices > 0) {
    const price = product.prices[market];
    amount.value = shown(offer.settings.prices[market]);
    later(settings.own_prices).then(() => (amount.value = shown((product.prices[market] = price))));
  }
  if (settings.formats_prices) amount.addEventListener("blur", () => (amount.value = shown(product.prices[market])));
  return element("price-editor", { "data-market": market }, element("strong", {}, domain), element("span", {}, symbol), withTwin(amount));
}

/** As people of the market write it: "2,500", "21,50". */
const formatted = (price, language) =>
  Number(price).toLocaleString(language, { minimumFractionDigits: Number.isInteger(Number(price)) ? 0 : 2 });
