// Background color of an accessory: a button opens a popover with a field for the color's hex code.

import { delay, element } from "./page.js";
import { showWhenLoaded } from "./print_editor.js";

export function colorPicker(product, design, defaultColor, onChange) {
  const section = element("div", { class: "part" }, element("h4", {}, "Background color"));
  const swatch = element("img", { class: "swatch", alt: "", src: "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=" });
  let shown = null;
  let popover = null;
  const show = (color) => {
    const input = popover?.querySelector("input");
    if (input && input.value === shown.slice(1)) input.value = color.slice(1);
    swatch.style.background = shown = color;
  };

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
    show(product.background_color);
    onChange();
  };
  const open = async () => {
    close();
    await delay();
    popover = popoverFor(shown, apply, close);
    section.append(popover);
    document.addEventListener("click", closeOutside);
  };

  showWhenLoaded(design, (isLoaded) => show(isLoaded ? product.background_color : defaultColor));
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
