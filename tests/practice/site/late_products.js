// Some pages draw a design first and ask for its products then. Until they know them, it seems to have none.

import { later, settings } from "./page.js";

/** Resolves when the page may save: what it doesn't know yet would be lost. */
export let productsAreKnown = Promise.resolve();

/** Whoever shows products hears of those that come in a "products" event. */
export function learnProductsLate(design, catalogue) {
  const saved = design.products;
  design.products = [];
  productsAreKnown = later(settings.products_delay).then(() => {
    design.products = catalogue.products.map((offer) => joined(offer, design.products, saved)).filter(Boolean);
    document.dispatchEvent(new CustomEvent("products", { detail: saved }));
  });
}

/** A product as it was saved, with what the visitor has made of it meanwhile. */
function joined(offer, chosen, saved) {
  const [mine, old] = [chosen, saved].map((products) => products.find(({ id }) => id === offer.id));
  if (!mine || !old) return mine ?? old;
  const markets = offer.markets.filter((market) => mine.markets.includes(market) || old.markets.includes(market));
  return { ...merged(mine, old, offer.settings), markets };
}

/** What differs from the marketplace's own settings was entered, and stays. */
function merged(mine, saved, untouched) {
  if (untouched?.constructor !== Object) return JSON.stringify(mine) === JSON.stringify(untouched) ? saved ?? mine : mine;
  return Object.fromEntries(Object.keys(mine).map((key) => [key, merged(mine[key], saved[key], untouched[key])]));
}
