// Products of a design: a card for each product, and an editor for the selected one.

import { delay, element, settings } from "./page.js";
import { artworkOf } from "./print_editor.js";
import { openProductDialog } from "./product_dialog.js";
import { productEditor } from "./product_editor.js";
import { disabledDuringUploads, picture } from "./uploads.js";

/** Returns the section, a function that updates the artwork shown in it, and one that redraws it. */
export function productSection(design, catalog) {
  const cards = element("div", { class: "cards" });
  const editorArea = element("div", {});
  let open = null;

  const showArtwork = () => {
    design.products.forEach((product) => showThumbnail(cards, product, design));
    open?.showArtwork();
  };
  const close = () => {
    open = null;
    editorArea.replaceChildren();
  };
  const edit = async (product) => {
    if (settings.editor_close_delay > 0) await delay(settings.editor_close_delay);
    [...cards.children].forEach((card) => card.classList.toggle("open", card.dataset.product === product.id));
    await delay();
    open = productEditor(offerOf(product.id, catalog), product, design, catalog, showArtwork, open?.editor);
    editorArea.replaceChildren(open.editor);
  };
  const showCards = () => {
    cards.replaceChildren(...design.products.map((product) => card(offerOf(product.id, catalog), product, edit)));
    showArtwork();
  };
  const redraw = async () => {
    close();
    cards.replaceChildren();
    await delay();
    showCards();
  };
  const onProductsLoaded = async () => {
    const edited = open && cards.querySelector(".open")?.dataset.product;
    await redraw();
    if (edited) edit(design.products.find(({ id }) => id === edited));
  };
  document.addEventListener("products", onProductsLoaded);

  const section = element("section", { class: "panel" },
    element("h2", {}, "Products"),
    disabledDuringUploads(
      element("button", { id: "select-marketplace-button-original", onclick: () => openProductDialog(design, catalog, redraw) }, "Select products"),
      settings.artwork_fault && (() => !design.artwork)),
    cards, editorArea);
  return { section, showArtwork, redraw };
}

function showThumbnail(cards, product, design) {
  const artwork = artworkOf(product.front, "front", design);
  const thumbnail = cards.querySelector(`[data-product="${product.id}"] .thumbnail`);
  thumbnail?.replaceChildren(...(artwork ? [picture(artwork)] : []));
}

const offerOf = (id, catalog) => catalog.products.find((offer) => offer.id === id);

function card(offer, product, edit) {
  return element("div", { class: "card", "data-product": offer.id },
    element("div", { class: "thumbnail" }),
    element("strong", {}, offer.title),
    element("span", { class: "hint" }, product.markets.join(", ")),
    element("button", { class: `${offer.id}-edit-btn`, onclick: () => edit(product) }, "Edit details"));
}
