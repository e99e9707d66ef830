// The dialog that selects a design's products: one box for each product in each market.

import { openDialog } from "./dialog.js";
import { boxes, element, later, modes, settings } from "./page.js";
import { offDuringUploads } from "./uploads.js";

/** A box's first class. There, the UK is "GB". */
export const keyOf = (id, market) => `${id}-${market === "UK" ? "GB" : market}`;

const keysOf = (products) => products.flatMap(({ id, markets }) => markets.map((market) => keyOf(id, market)));

export function openProductDialog(design, catalogue, done) {
  const ticked = new Set(keysOf(design.products));
  const row = (offer) => boxes({ class: "offer" }, () =>
    [element("span", {}, offer.title), ...offer.markets.map((market) => tickBox(keyOf(offer.id, market), market, ticked))]);
  const list = element("div", {});
  const clear = () => list.querySelectorAll(".box").forEach((box) => box.tick(false));
  document.addEventListener("products", ({ detail }) => keysOf(detail.late).forEach((key) => {
    ticked.add(key);
    list.querySelector(`.${key}`)?.tick(true);
  }));

  const confirm = (close) => () => {
    const chosen = [...ticked].filter((key) => list.querySelector(`.${key}`));
    design.products = productsOf(chosen.concat(additions()), design, catalogue);
    close();
    done();
  };
  fill(list, catalogue.products.map(row));
  return openDialog("Select products", [element("button", { id: "select-none", onclick: clear }, "Clear all"), list], (close) => [
    element("button", { onclick: close }, "Cancel"),
    offDuringUploads(element("button", { class: "btn-primary", onclick: confirm(close) }, "Continue")),
  ]);
}

/** Some sites add a product of their own, once: it can be taken out again. */
function additions() {
  const key = settings.added_product;
  settings.added_product = "";
  return key ? [key] : [];
}

/** At once, one after the other, or three at a time when somebody scrolls to the last one. */
async function fill(list, rows) {
  for (const [index, row] of rows.entries()) {
    if (settings.dialog_time > 0) await later(settings.dialog_time / rows.length);
    if (settings.lazy_boxes && index > 0 && index % 3 === 0) await isSeen(list.lastElementChild);
    list.append(row);
  }
}

const isSeen = (row) =>
  new Promise((done) => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      done();
    });
    observer.observe(row);
  });

const { BoxMark } = modes;

/** What shows that a box is ticked: its class and attribute, only its icon, or nothing. */
const marks = {
  [BoxMark.Box]: (box, isTicked) => {
    box.setAttribute("aria-checked", isTicked);
    box.classList.toggle("checked", isTicked);
  },
  [BoxMark.Icon]: (box, isTicked) =>
    (box.querySelector("i").className = `sci-icon sci-check-box${isTicked ? "" : "-outline-blank"}`),
  [BoxMark.None]: () => {},
};

function tickBox(key, label, ticked) {
  const box = element("flowcheckbox", { class: `${key} box`, role: "checkbox" }, element("i", {}), label);
  box.tick = (state) => {
    if (state) ticked.add(key);
    else ticked.delete(key);
    marks[settings.box_mark](box, state);
  };
  box.addEventListener("click", () => box.tick(!ticked.has(key)));
  marks[settings.box_mark](box, ticked.has(key));
  return box;
}

/** Products that were there keep their settings; new ones start with the marketplace's own. */
function productsOf(chosen, design, catalogue) {
  const marketsOf = (offer) => offer.markets.filter((market) => chosen.includes(keyOf(offer.id, market)));
  return catalogue.products.filter((offer) => marketsOf(offer).length > 0).map((offer) => {
    const known = design.products.find(({ id }) => id === offer.id);
    return { ...structuredClone(known ?? offer.settings), markets: marketsOf(offer) };
  });
}
