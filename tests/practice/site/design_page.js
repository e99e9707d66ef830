// The page on which a design is made or edited: artwork, products, texts, and what becomes of it.

import { learnProductsLate } from "./late_products.js";
import { listingForm, suggestTitle } from "./listing_form.js";
import { element, header, later, modes, settings, showInTurn } from "./page.js";
import { productSection } from "./product_section.js";
import { request } from "./requests.js";
import { isReviewed, noteSaved } from "./saved_design.js";
import { saveEarly, submission } from "./submission.js";
import { fileInput, picture } from "./uploads.js";

const { ProductRedraw } = modes;

export async function designPage() {
  const id = location.pathname.split("/")[2];
  const [catalogue, design] = await Promise.all([
    request("GET", "/api/catalogue"),
    request("GET", `/api/designs/${id}`),
  ]);
  if (settings.published_without_form && design.action === "publish") return publishedPage(design);
  const page = element("div", {}, header(),
    element("main", {}, element("div", { id: "app" }, element("p", { class: "hint" }, "Loading…"))));
  fill(page.querySelector("#app"), design, catalogue);
  return page;
}

const publishedPage = (design) =>
  element("div", {}, header(),
    element("main", {},
      element("h1", {}, Object.values(design.texts)[0]?.title),
      element("p", { class: "hint" }, "This design is in the shops and can't be changed any more.")));

/** While a design is reviewed, one can look at all of it, and change nothing. */
function lock(app) {
  const set = (property, parts) => app.querySelectorAll(parts).forEach((part) => (part[property] = true));
  new MutationObserver(() => {
    set("disabled", "input, textarea, .alignment button, #color-btn, #select-marketplace-button-original");
    set("inert", "flowcheckbox, colorcheckbox, mat-slider, .delete-button");
  }).observe(app, { childList: true, subtree: true });
}

const reviewNotice = () =>
  element("p", { class: "panel", role: "status" }, "We are reviewing this design. You can edit it again when we are done.");

/** Until its scripts are ready, a page may show buttons that do nothing. */
function loseClicks() {
  const lose = (event) => {
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  document.addEventListener("click", lose, true);
  later(settings.deaf_time).then(() => document.removeEventListener("click", lose, true));
}

async function fill(app, design, catalogue) {
  if (settings.deaf_time > 0) loseClicks();
  if (settings.products_delay > 0 && design.id) learnProductsLate(design, catalogue);
  if (design.id) noteSaved(design);
  await later();
  const products = productSection(design, catalogue);
  const texts = listingForm(design, catalogue);
  const takeArtwork = () => {
    products.showArtwork();
    if (settings.titles_by_file) suggestTitle(texts.languages[0], design.artwork.name);
  };
  if (settings.saves_early && !design.id) saveEarly(app, design);
  if (settings.redraws_products) redrawAfterTyping(texts.section, products, design, catalogue);
  if (isReviewed()) lock(app);
  app.replaceChildren(element("h1", {}, design.id ? "Edit your design" : "Create a design"), ...(isReviewed() ? [reviewNotice()] : []));
  await showInTurn(app, [artworkSection(design, takeArtwork), products.section]);
  await products.redraw();
  await showInTurn(app, [texts.section]);
  await showInTurn(texts.section, texts.languages);
  await showInTurn(app, [submission(design)]);
}

/** Some sites draw the products anew once the texts are there, and may forget their prices or their print over it. */
function redrawAfterTyping(texts, products, design, catalogue) {
  const forgotten = {
    [ProductRedraw.ForgetsNothing]: [],
    [ProductRedraw.ForgetsPrices]: ["prices"],
    [ProductRedraw.ForgetsPrint]: ["front", "back"],
  }[settings.redraws_products];
  const forget = (product) => {
    const offer = catalogue.products.find(({ id }) => id === product.id);
    forgotten.forEach((part) => Object.assign(product[part], structuredClone(offer.settings[part])));
  };
  let typed = 0;
  texts.addEventListener("input", async () => {
    const count = ++typed;
    await later();
    if (count !== typed) return;
    design.products.forEach(forget);
    products.redraw();
  });
}

/** A design keeps its artwork for good, so only a new one offers an upload. */
function artworkSection(design, showArtwork) {
  const preview = element("div", { class: "artwork" });
  const show = () => preview.replaceChildren(design.artwork ? picture(design.artwork) : "No artwork yet");
  const take = (file) => {
    design.artwork = file;
    show();
    showArtwork();
  };
  show();
  return element("section", { class: "panel" }, element("h2", {}, "Artwork"), preview,
    design.id ? null : fileInput("Upload artwork", {}, take));
}
