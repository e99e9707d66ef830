// Imitates pages that show a design before its products have loaded: until then, some or all products seem unselected.

import { delay, settings } from "./page.js";
import { keyOf } from "./product_dialog.js";

/** Resolves when all products have loaded. Saving earlier would delete the missing ones. */
export let productsLoaded = Promise.resolve();

const dispatched = (type) => new Promise((done) => document.addEventListener(type, done, { once: true }));

/**
 * Removes the late products from the design. Adds them after a delay, or earlier if a test dispatches a "load-products"
 * event, and then dispatches a "products" event.
 */
export function loadProductsLate(design, catalog) {
  const all = design.products;
  const late = only(isLate, all, catalog);
  design.products = only((key) => !isLate(key), all, catalog);
  productsLoaded = Promise.race([delay(settings.products_delay), dispatched("load-products")]).then(() => {
    design.products = catalog.products.map((offer) => joined(offer, design.products, late)).filter(Boolean);
    document.dispatchEvent(new CustomEvent("products", { detail: { late, all } }));
  });
}

const isLate = (key) => settings.late_boxes.length === 0 || settings.late_boxes.includes(key);

/** Returns the products limited to markets that pass the filter. All other markets have default prices. */
function only(isIncluded, products, catalog) {
  return products.map((product) => {
    const markets = product.markets.filter((market) => isIncluded(keyOf(product.id, market)));
    const { prices } = catalog.products.find(({ id }) => id === product.id).settings;
    const known = Object.entries(product.prices).filter(([market]) => markets.includes(market));
    return { ...structuredClone(product), markets, prices: { ...prices, ...Object.fromEntries(known) } };
  }).filter(({ markets }) => markets.length > 0);
}

/** Merges a saved product with the changes that the user made before the product had loaded. */
function joined(offer, chosen, saved) {
  const [current, old] = [chosen, saved].map((products) => products.find(({ id }) => id === offer.id));
  if (!current || !old) return current ?? old;
  const markets = offer.markets.filter((market) => current.markets.includes(market) || old.markets.includes(market));
  return { ...merged(current, old, offer.settings), markets };
}

/** Keeps the user's values where they differ from the defaults, and uses the saved ones elsewhere. */
function merged(current, saved, defaults) {
  if (defaults?.constructor !== Object) return JSON.stringify(current) === JSON.stringify(defaults) ? saved ?? current : current;
  return Object.fromEntries(Object.keys(current).map((key) => [key, merged(current[key], saved[key], defaults[key])]));
}
