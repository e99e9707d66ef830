// Background color of an accessory: a button opens a popover with a field for the color's hex code.

import { delay, element } from "./page.js";

export function colorPicker(product, onChange) {
  const section = element("div", { class: "part" }, element("h4", {}, "Background color"));
  const swatch = element("img", { class: "swatch", alt: "", src: "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=" });
  const show = () => (swatch.style.background = product.background_color);
  let popover = null;

  const close = () => {
    popover?.remove();
    popover = null;
    document.removeEventListener("click", closeOutside);
  };
  const closeOutside = (event) => {
    if (!section.contains(event.target)) close();
  };
  const apply = (text) => {
    if (!/^[0-9a-f]{6}$/i.test(text)) return;
    product.background_color = `#${text}`;
    show();
    onChange();
  };
  const open = async () => {
    close();
    await delay();
    popover = popoverFor(product.background_color, apply, close);
    section.append(popover);
    document.addEventListener("click", closeOutside);
  };

  show();
  section.append(element("button", { id: "color-btn", popoverclass: "color-picker-popover", onclick: open }, swatch, "Change"));
  return section;
}

/** Returns a popover whose color takes effect only when Enter is pressed. */
function popoverFor(color, apply, close) {
  const input = element("input", { spellcheck: "false", value: color.slice(1) });
  input.addEventListener("keydown", (event) => {
    if (event.key === "Enter") apply(input.value);
    if (event.key === "Escape") close();
  });
  return element("div", { class: "color-picker-popover" },
    element("color-editable-input", {}, element("span", {}, "hex #"), input));
}
