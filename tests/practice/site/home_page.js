// First page after signing in: all saved designs.

import { element, header } from "./page.js";
import { request } from "./requests.js";

const states = { draft: "Draft", publish: "Published" };

function row(design) {
  const texts = design.texts.en ?? Object.values(design.texts)[0];
  const markets = new Set(design.products.flatMap((product) => product.markets));
  return element("a", { class: "design", href: `/designs/${design.id}/edit` },
    design.artwork ? element("img", { src: `/files/${design.artwork.id}`, alt: "" }) : element("span", { class: "no-artwork" }),
    element("strong", {}, texts?.title || "Untitled"),
    element("span", {}, `${design.products.length} products in ${[...markets].join(", ") || "no market"}`),
    element("span", { class: `state ${design.action}` }, states[design.action] ?? "New"));
}

export async function homePage() {
  const designs = await request("GET", "/api/designs");
  return element("div", {}, header(),
    element("main", {},
      element("h1", {}, "Your designs"),
      designs.length > 0 ? designs.reverse().map(row) : element("p", { class: "hint" }, "No designs yet. Designs that you save or publish will appear here.")));
}
