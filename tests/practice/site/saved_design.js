// Last saved version of the page's design. With some test settings, it determines which prices and buttons are locked.

import { settings } from "./page.js";
import { artworkOf } from "./print_editor.js";

let saved = null;

export const rememberSaved = (design) => (saved = structuredClone(design));

document.addEventListener("products", ({ detail }) => (saved.products = structuredClone(detail.all)));

/** Returns whether the design is under review and can't be changed. */
export const isReviewed = () => settings.reviews_designs && saved?.action === "publish";

/** Returns how a price field is locked; null if it can be edited, which is always the case for a new design. */
export function priceLock(id, market) {
  if (!saved) return null;
  const isSaved = saved.products.some((product) => product.id === id && product.markets.includes(market));
  return isSaved ? settings.saved_price_lock : settings.added_price_lock;
}

/** Returns the design as sent to the server, with the artwork of each product's front. */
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

/** Returns a text for comparing designs. Ignores the order of entries, empty values and the number of deletions. */
function summary(value) {
  if (Array.isArray(value)) return value.map(summary).sort().join();
  if (value?.constructor !== Object) return String(value ?? "");
  const parts = Object.entries(value).map(([key, part]) => [key, key === "deletions" ? "" : summary(part)]);
  return parts.filter(([, text]) => text !== "").map((part) => part.join(": ")).sort().join();
}
