// Background color of an accessory: a button opens a popover with fields for the color's hex code and channels.

import { delay, element, settings } from "./page.js";
import { showWhenLoaded } from "./print_editor.js";

const CHANGE_DELAY = 100; // milliseconds from the last key until the color changes

export function colorPicker(product, design, defaultColor, onChange) {
  const section = element("div", { class: "part" }, element("h4", {}, "Background color"));
  const swatch = element("img", { class: "swatch", alt: "", src: "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=" });
  let shown = null;
  let popover = null;
  const show = (color) => {
    swatch.style.background = shown = color;
    popover?.show(color);
  };

  const close = () => {
    popover?.content.remove();
    popover = null;
    document.removeEventListener("click", closeOutside);
  };
  const closeOutside = (event) => {
    if (!section.contains(event.target)) close();
  };
  const apply = (color) => {
    show((product.background_color = color));
    onChange();
  };
  const toggle = async () => {
    if (popover) return close();
    await delay();
    close();
    popover = popoverFor(settings.resets_color_picker ? defaultColor : shown, apply, close);
    section.append(popover.content);
    document.addEventListener("click", closeOutside);
  };

  showWhenLoaded(design, (isLoaded) => show(isLoaded ? product.background_color : defaultColor));
  section.append(element("button", { id: "color-btn", popoverclass: "color-picker-popover", onclick: toggle }, swatch, "Change"));
  return section;
}

/** Returns the popover's content, and a function that shows another color in it. Without a color, it shows black. */
function popoverFor(color, apply, close) {
  let channels = [];
  let change = null;
  const show = (hex) => {
    channels = [1, 3, 5].map((start) => parseInt(hex.slice(start, start + 2), 16) || 0);
    [hexOf(channels).slice(1), ...channels, 100].forEach((value, index) => fields[index].show(value));
  };
  const enter = (values) => {
    show(hexOf(values));
    clearTimeout(change);
    change = setTimeout(() => apply(hexOf(values)), CHANGE_DELAY);
  };
  const enterHex = (text) => {
    // Short codes such as "1A2" have one digit for each channel.
    const digits = /^[0-9a-f]{3,4}$/i.test(text) ? text.replace(/./g, "$&$&") : text;
    if (/^([0-9a-f]{6}|[0-9a-f]{8})$/i.test(digits)) enter([0, 2, 4].map((start) => parseInt(digits.slice(start, start + 2), 16)));
  };
  const enterChannel = (index) => (text) => enter(channels.with(index, Math.min(255, Number(text) || 0)));

  const fields = [colorField("Hex", enterHex), ...["R", "G", "B"].map((name, index) => colorField(name, enterChannel(index))), colorField("A", () => {})];
  show(color);
  const content = element("div", { class: "color-picker-popover" }, fields.map((field) => field.content));
  content.addEventListener("keydown", (event) => event.key === "Escape" && close());
  return { content, show };
}

const hexOf = (channels) => "#" + channels.map((value) => value.toString(16).padStart(2, "0")).join("");

/**
 * Returns a field that reports its text after each key, except if the text equals the value that the field had when it
 * was last left. Values are in capitals. A new value doesn't replace the text while the user is typing.
 */
function colorField(label, onKey) {
  const input = element("input", { spellcheck: "false" });
  let value = "";
  let lastValue = "";
  const update = () => {
    if (lastValue !== value) input.value = lastValue = value;
  };
  const show = (newValue) => {
    value = String(newValue).toUpperCase();
    if (document.activeElement !== input) update();
  };
  input.addEventListener("focusout", update);
  input.addEventListener("keyup", () => input.value !== lastValue && onKey(input.value));
  return { content: element("color-editable-input", {}, input, label), show };
}
