// The products of a design: the dialog that selects them, a card for each, and the editor of the one that is open.

import { openDialog } from "./dialog.js";
import { element, later } from "./page.js";
import { productEditor } from "./product_editor.js";
import { picture } from "./uploads.js";

export function productSection(design, catalogue) {
  const cards = element("div", { class: "cards" });
  const editor = element("div", {});

  const edit = async (product) => {
    editor.replaceChildren(); // the last product's editor must not be taken for this one's
    [...cards.children].forEach((card) => card.classList.toggle("open", card.dataset.product === product.id));
    await later();
    editor.replaceChildren(productEditor(offerOf(product.id, catalogue), product, catalogue, () => showThumbnail(product)));
  };
  const showThumbnail = ({ id, front }) =>
    cards.querySelector(`[data-product="${id}"] .thumbnail`)?.replaceChildren(...(front.artwork ? [picture(front.artwork)] : []));
  const show = () => {
    editor.replaceChildren();
    cards.replaceChildren(...design.products.map((product) => card(offerOf(product.id, catalogue), product, edit)));
    design.products.forEach(showThumbnail);
  };
  const showSelection = async () => {
    editor.replaceChildren();
    cards.replaceChildren();
    await later();
    show();
  };

  show();
  const section = element("section", { class: "panel" },
    element("h2", {}, "Products"),
    element("button", { id: "select-marketplace-button-original", onclick: () => openProductDialog(design, catalogue, showSelection) },
      "Select products"),
    cards, editor);
  return { section, show };
}

const offerOf = (id, catalogue) => catalogue.products.find((offer) => offer.id === id);

function card(offer, product, edit) {
  return element("div", { class: "card", "data-product": offer.id },
    element("div", { class: "thumbnail" }),
    element("strong", {}, offer.title),
    element("span", { class: "hint" }, product.markets.join(", ")),
    element("button", { class: `${offer.id}-edit-btn`, onclick: () => edit(product) }, "Edit details"));
}

// The dialog: one box for each product in each market. Its first class says which, and there the UK is "GB".

const keyOf = (offer, market) => `${offer.id}-${market === "UK" ? "GB" : market}`;

function openProductDialog(design, catalogue, done) {
  const isTicked = (offer, market) =>
    design.products.some((product) => product.id === offer.id && product.markets.includes(market));
  const boxes = [];
  const box = (offer, market) => {
    const made = tickBox(keyOf(offer, market), market, isTicked(offer, market));
    boxes.push({ offer, market, made });
    return made;
  };
  const rows = catalogue.products.map((offer) =>
    element("div", { class: "offer" }, element("span", {}, offer.title), offer.markets.map((market) => box(offer, market))));
  const none = element("button", { id: "select-none", onclick: () => boxes.forEach(({ made }) => setTicked(made, false)) },
    "Clear all");

  const confirm = (close) => () => {
    const ticked = boxes.filter(({ made }) => made.isConnected && made.getAttribute("aria-checked") === "true");
    design.products = productsOf(ticked, design);
    close();
    done();
  };
  return openDialog("Select products", [none, ...rows], (close) => [
    element("button", { onclick: close }, "Cancel"),
    element("button", { class: "btn-primary", onclick: confirm(close) }, "Continue"),
  ]);
}

function tickBox(key, label, ticked) {
  const box = element("flowcheckbox", { class: `${key} box`, role: "checkbox" }, label);
  box.addEventListener("click", () => setTicked(box, box.getAttribute("aria-checked") !== "true"));
  setTicked(box, ticked);
  return box;
}

function setTicked(box, ticked) {
  box.setAttribute("aria-checked", ticked);
  box.classList.toggle("checked", ticked);
}

/** Products that were there keep their settings; new ones start with the marketplace's own. */
function productsOf(ticked, design) {
  const products = [];
  for (const { offer, market } of ticked) {
    let product = products.find(({ id }) => id === offer.id);
    if (!product) {
      const known = design.products.find(({ id }) => id === offer.id);
      product = structuredClone(known ?? offer.settings);
      if (!known) product.front.artwork = design.artwork;
      product.markets = [];
      products.push(product);
    }
    product.markets.push(market);
  }
  return products;
}
