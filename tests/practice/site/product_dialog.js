// Dialog that selects a design's products, with a checkbox for each product in each market.

import { openDialog } from "./dialog.js";
import { boxes, delay, element, modes, settings } from "./page.js";
import { disabledDuringUploads } from "./uploads.js";

/** Returns the first CSS class of a checkbox. It contains "GB" for the UK. */
export const keyOf = (id, market) => `${id}-${market === "UK" ? "GB" : market}`;

const keysOf = (products) => products.flatMap(({ id, markets }) => markets.map((market) => keyOf(id, market)));

export function openProductDialog(design, catalog, done) {
  const checked = new Set(keysOf(design.products));
  const row = (offer) => boxes({ class: "offer" }, () => [
    element("span", {}, offer.title),
    ...(settings.boxes_for_all_markets ? [checkboxForAll(offer, checked)] : []),
    ...offer.markets.map((market) => checkbox(keyOf(offer.id, market), market, checked)),
  ]);
  const list = element("div", {});
  const clear = () => list.querySelectorAll(".box").forEach((box) => box.setChecked(false));
  document.addEventListener("products", ({ detail }) => keysOf(detail.late).forEach((key) => {
    checked.add(key);
    list.querySelector(`.${key}`)?.setChecked(true);
  }));

  const confirm = (close) => () => {
    const chosen = [...checked].filter((key) => list.querySelector(`.${key}`));
    const known = settings.resets_confirmed_products ? { products: [] } : design;
    design.products = productsOf(chosen.concat(additions()), known, catalog);
    close();
    done();
  };
  fill(list, catalog.products.map(row));
  return openDialog("Select products", [element("button", { id: "select-none", onclick: clear }, "Clear all"), list], (close) => [
    element("button", { onclick: close }, "Cancel"),
    disabledDuringUploads(element("button", { class: "btn-primary", onclick: confirm(close) }, "Continue")),
  ]);
}

/** Returns the product that the site adds by itself. Returns it only once, so that the user can remove it. */
function additions() {
  const key = settings.added_product;
  settings.added_product = "";
  return key ? [key] : [];
}

/** Adds the rows immediately, one by one with delays, or three more whenever the last one is scrolled into view. */
async function fill(list, rows) {
  for (const [index, row] of rows.entries()) {
    if (settings.dialog_time > 0) await delay(settings.dialog_time / rows.length);
    if (settings.lazy_boxes && index > 0 && index % 3 === 0) await scrolledIntoView(list.lastElementChild);
    list.append(row);
  }
}

const scrolledIntoView = (row) =>
  new Promise((done) => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      done();
    });
    observer.observe(row);
  });

const { BoxMark } = modes;

/** Functions that show whether a checkbox is checked, by mode. */
const showChecked = {
  [BoxMark.Box]: (box, isChecked) => {
    box.setAttribute("aria-checked", isChecked);
    box.classList.toggle("checked", isChecked);
  },
  [BoxMark.Icon]: (box, isChecked) =>
    (box.querySelector("i").className = `sci-icon sci-check-box${isChecked ? "" : "-outline-blank"}`),
  [BoxMark.None]: () => {},
};

function checkbox(key, label, checked) {
  const box = element("flowcheckbox", { class: `${key} box`, role: "checkbox" }, element("i", {}), label);
  box.setChecked = (isChecked) => {
    if (isChecked) checked.add(key);
    else checked.delete(key);
    showChecked[settings.box_mark](box, isChecked);
    box.parentElement?.querySelector(".all")?.show();
  };
  box.addEventListener("click", () => box.setChecked(!checked.has(key)));
  showChecked[settings.box_mark](box, checked.has(key));
  return box;
}

/** Returns a checkbox that selects or clears all markets of a product. It is checked while all of them are. */
function checkboxForAll(offer, checked) {
  const box = element("flowcheckbox", { class: `${offer.id}-ALL all`, role: "checkbox" }, element("i", {}), "All");
  const areAllChecked = () => offer.markets.every((market) => checked.has(keyOf(offer.id, market)));
  box.show = () => showChecked[settings.box_mark](box, areAllChecked());
  box.addEventListener("click", () => {
    const isChecked = !areAllChecked();
    box.parentElement.querySelectorAll(".box").forEach((each) => each.setChecked(isChecked));
  });
  box.show();
  return box;
}

/** Returns the selected products. Those selected before keep their settings; new ones have the defaults. */
export function productsOf(chosen, design, catalog) {
  const marketsOf = (offer) => offer.markets.filter((market) => chosen.includes(keyOf(offer.id, market)));
  return catalog.products.filter((offer) => marketsOf(offer).length > 0).map((offer) => {
    const known = design.products.find(({ id }) => id === offer.id);
    return { ...structuredClone(known ?? offer.settings), markets: marketsOf(offer) };
  });
}
