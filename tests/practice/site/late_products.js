// Some pages draw a design first and ask for its products then. Until they know them, it seems to have none, or only some.

import { later, settings } from "./page.js";
import { keyOf } from "./product_dialog.js";

/** Resolves when the page may save: what it doesn't know yet would be lost. */
export let productsAreKnown = Promise.resolve();

/** Whoever shows products hears of those that come in a "products" event. */
export function learnProductsLate(design, catalogue) {
  const all = design.products;
  const late = only(isLate, all, catalogue);
  design.products = only((key) => !isLate(key), all, catalogue);
  productsAreKnown = later(settings.products_delay).then(() => {
    design.products = catalogue.products.map((offer) => joined(offer, design.products, late)).filter(Boolean);
    document.dispatchEvent(new CustomEvent("products", { detail: { late, all } }));
  });
}

const isLate = (key) => settings.late_boxes.length === 0 || settings.late_boxes.includes(key);

/** The products with only some of their markets. Elsewhere they have the marketplace's own prices. */
function only(isThere, products, catalogue) {
  return products.map((product) => {
    const markets = product.markets.filter((market) => isThere(keyOf(product.id, market)));
    const { prices } = catalogue.products.find(({ id }) => id === product.id).settings;
    const known = Object.entries(product.prices).filter(([market]) => markets.includes(market));
    return { ...structuredClone(product), markets, prices: { ...prices, ...Object.fromEntries(known) } };
  }).filter(({ markets }) => markets.length > 0);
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
