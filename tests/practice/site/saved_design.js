// What the marketplace has of the page's design. Some sites act by it.

import { settings } from "./page.js";
import { artworkOf } from "./print_editor.js";

let saved = null;

export const noteSaved = (design) => (saved = structuredClone(design));

document.addEventListener("products", ({ detail }) => (saved.products = structuredClone(detail.all)));

/** Nobody can change a design then. */
export const isReviewed = () => settings.reviews_designs && saved?.action === "publish";

/** Why a price can't be changed; null: it can. A new design takes any price. */
export function priceLock(id, market) {
  if (!saved) return null;
  const isSaved = saved.products.some((product) => product.id === id && product.markets.includes(market));
  return isSaved ? settings.saved_prices : settings.added_prices;
}

/** A design as it is sent: each front has its artwork. */
export const entryOf = (design) => ({
  ...design,
  products: design.products.map((product) =>
    ({ ...product, front: { ...product.front, artwork: artworkOf(product.front, "front", design) } })),
});

export const hasChanges = (design) => saved === null || content(design) !== content(saved);

function content(design) {
  const { artwork, products, texts, translation } = entryOf(design);
  return summary({ artwork, products, texts, translation });
}

/** The same for what reads the same, in whatever order and after however many attempts it was entered. */
function summary(value) {
  if (Array.isArray(value)) return value.map(summary).sort().join();
  if (value?.constructor !== Object) return String(value ?? "");
  const parts = Object.entries(value).map(([key, part]) => [key, key === "deletions" ? "" : summary(part)]);
  return parts.filter(([, text]) => text !== "").map((part) => part.join(": ")).sort().join();
}
