// The products of a design: the dialog that selects them, a card for each, and the editor of the one that is open.

import { openDialog } from "./dialog.js";
import { element, later, settings } from "./page.js";
import { artworkOf } from "./print_editor.js";
import { productEditor } from "./product_editor.js";
import { offDuringUploads, picture } from "./uploads.js";

/** Gives the section and a function that shows changed artwork in it. */
export function productSection(design, catalogue) {
  const cards = element("div", { class: "cards" });
  const holder = element("div", {});
  let open = null;

  const showArtwork = () => {
    design.products.forEach((product) => showThumbnail(cards, product, design));
    open?.showArtwork();
  };
  const close = () => {
    open = null;
    holder.replaceChildren();
  };
  const edit = async (product) => {
    if (settings.editor_stays > 0) await later(settings.editor_stays);
    close();
    [...cards.children].forEach((card) => card.classList.toggle("open", card.dataset.product === product.id));
    await later();
    open = productEditor(offerOf(product.id, catalogue), product, design, catalogue, showArtwork);
    holder.replaceChildren(open.editor);
  };
  const showCards = () => {
    cards.replaceChildren(...design.products.map((product) => card(offerOf(product.id, catalogue), product, edit)));
    showArtwork();
  };
  const select = () =>
    openProductDialog(design, catalogue, async () => {
      close();
      cards.replaceChildren();
      await later();
      showCards();
    });

  showCards();
  const section = element("section", { class: "panel" },
    element("h2", {}, "Products"),
    offDuringUploads(element("button", { id: "select-marketplace-button-original", onclick: select }, "Select products")),
    cards, holder);
  return { section, showArtwork };
}

function showThumbnail(cards, product, design) {
  const artwork = artworkOf(product.front, "front", design);
  const thumbnail = cards.querySelector(`[data-product="${product.id}"] .thumbnail`);
  thumbnail?.replaceChildren(...(artwork ? [picture(artwork)] : []));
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
  const shown = () => boxes.filter(({ made }) => made.isConnected);
  const none = element("button", { id: "select-none", onclick: () => shown().forEach(({ made }) => made.setTicked(false)) },
    "Clear all");

  const confirm = (close) => () => {
    design.products = productsOf(shown().filter(({ made }) => made.ticked), design);
    close();
    done();
  };
  const list = element("div", {});
  fill(list, rows);
  return openDialog("Select products", [none, list], (close) => [
    element("button", { onclick: close }, "Cancel"),
    offDuringUploads(element("button", { class: "btn-primary", onclick: confirm(close) }, "Continue")),
  ]);
}

/** At once, or one after the other. */
async function fill(list, rows) {
  for (const row of rows) {
    if (settings.dialog_time > 0) await later(settings.dialog_time / rows.length);
    list.append(row);
  }
}

/** What shows that a box is ticked: its class and attribute, only its icon, or nothing. */
const marks = {
  box: (box, ticked) => {
    box.setAttribute("aria-checked", ticked);
    box.classList.toggle("checked", ticked);
  },
  icon: (box, ticked) =>
    (box.querySelector("i").className = `sci-icon sci-check-box${ticked ? "" : "-outline-blank"}`),
  none: () => {},
};

function tickBox(key, label, ticked) {
  const box = element("flowcheckbox", { class: `${key} box`, role: "checkbox" }, element("i", {}), label);
  box.setTicked = (state) => {
    box.ticked = state;
    marks[settings.box_mark](box, state);
  };
  box.addEventListener("click", () => box.setTicked(!box.ticked));
  box.setTicked(ticked);
  return box;
}

/** Products that were there keep their settings; new ones start with the marketplace's own. */
function productsOf(ticked, design) {
  const products = [];
  for (const { offer, market } of ticked) {
    let product = products.find(({ id }) => id === offer.id);
    if (!product) {
      product = structuredClone(design.products.find(({ id }) => id === offer.id) ?? offer.settings);
      product.markets = [];
      products.push(product);
    }
    product.markets.push(market);
  }
  return products;
}
