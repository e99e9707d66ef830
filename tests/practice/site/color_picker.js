// The background colour of an accessory: a button opens a small window with a field for the colour's code.

import { element, later } from "./page.js";

export function colorPicker(product, paint) {
  const holder = element("div", { class: "part" }, element("h4", {}, "Background colour"));
  const swatch = element("img", { class: "swatch", alt: "", src: "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=" });
  const show = () => (swatch.style.background = product.background_color);
  let popover = null;

  const close = () => {
    popover?.remove();
    popover = null;
    document.removeEventListener("click", closeOutside);
  };
  const closeOutside = (event) => {
    if (!holder.contains(event.target)) close();
  };
  const apply = (text) => {
    if (!/^[0-9a-f]{6}$/i.test(text)) return;
    product.background_color = `#${text}`;
    show();
    paint();
  };
  const open = async () => {
    close();
    await later();
    popover = popoverFor(product.background_color, apply, close);
    holder.append(popover);
    document.addEventListener("click", closeOutside);
  };

  show();
  holder.append(element("button", { id: "color-btn", popoverclass: "color-picker-popover", onclick: open }, swatch, "Change"));
  return holder;
}

/** Only the return key applies a colour. */
function popoverFor(color, apply, close) {
  const input = element("input", { spellcheck: "false", value: color.slice(1) });
  input.addEventListener("keydown", (event) => {
    if (event.key === "Enter") apply(input.value);
    if (event.key === "Escape") close();
  });
  return element("div", { class: "color-picker-popover" },
    element("color-editable-input", {}, element("span", {}, "hex #"), input));
}
