// The products of a design: a card for each, and the editor of the one that is open.

import { element, later, settings } from "./page.js";
import { artworkOf } from "./print_editor.js";
import { openProductDialog } from "./product_dialog.js";
import { productEditor } from "./product_editor.js";
import { offDuringUploads, picture } from "./uploads.js";

/** Gives the section, a function that shows changed artwork in it, and one that draws it anew. */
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
  const redraw = async () => {
    close();
    cards.replaceChildren();
    await later();
    showCards();
  };
  const learn = async () => {
    const edited = open && cards.querySelector(".open")?.dataset.product;
    await redraw();
    if (edited) edit(design.products.find(({ id }) => id === edited));
  };
  document.addEventListener("products", learn);

  const section = element("section", { class: "panel" },
    element("h2", {}, "Products"),
    offDuringUploads(element("button", { id: "select-marketplace-button-original", onclick: () => openProductDialog(design, catalogue, redraw) }, "Select products")),
    cards, holder);
  return { section, showArtwork, redraw };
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
