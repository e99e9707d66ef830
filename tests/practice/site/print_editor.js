// How the artwork stands on a product, on each side that can be printed.

import { element, later } from "./page.js";
import { fileInput, picture } from "./uploads.js";

const bin = "data:image/svg+xml," + encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16" fill="none" stroke="#b42318" stroke-width="1.4">' +
  '<path d="M3 4h10M6 4V2.5h4V4M4.5 4l.6 9.5h5.8l.6-9.5M7 6.5v4.5M9 6.5v4.5"/></svg>');

/** The whole part is built anew when another side is shown, so its controls always act on the side that one sees. */
export function printEditor(offer, product, update) {
  const holder = element("div", { class: "part print" });
  const show = (name) => {
    const shown = () => {
      update();
      show(name);
    };
    holder.replaceChildren(...sides(offer, name, show), side(offer, product[name], name, shown));
  };
  show("front");
  return holder;
}

function sides(offer, current, show) {
  if (offer.group !== "garment") return [];
  const open = async (name) => {
    await later();
    show(name);
  };
  const button = (name, label) =>
    element("button", { class: `btn-${name.toUpperCase()}${name === current ? " current" : ""}`, onclick: () => open(name) }, label);
  return [element("div", { class: "sides" }, button("front", "Front"), button("back", "Back"))];
}

function side(offer, state, name, update) {
  const print = element("div", { class: "print-area" });
  const place = () => {
    const image = print.querySelector("img.print");
    if (image) image.style = placement(state);
  };
  const remove = async () => {
    state.artwork = null;
    state.deletions += 1;
    await later();
    update();
  };
  if (state.artwork) {
    const image = picture(state.artwork);
    image.className = "print";
    print.append(image);
    if (offer.group !== "accessory") print.append(element("img", { class: "delete-button", src: bin, alt: "Delete artwork", onclick: remove }));
  }
  place();
  return element("div", { class: "side" }, print,
    element("div", { class: "controls" }, scaleSlider(state, place), alignment(state, place), upload(offer, state, name, update)));
}

function placement(state) {
  const size = state.filled ? 100 : state.scale;
  const left = state.filled || state.centered_horizontally ? (100 - size) / 2 : 0;
  const top = state.filled || state.centered_vertically ? (100 - size) / 2 : 0;
  return `width: ${size}%; height: ${size}%; left: ${left}%; top: ${top}%`;
}

/** Garments take other artwork on their back, drinkware on its only side. */
function upload(offer, state, name, update) {
  const uploads = { garment: { back: "BACK" }, drinkware: { front: "DESIGN" } };
  const input = uploads[offer.group]?.[name];
  if (!input) return null;
  return fileInput("Upload artwork", { id: `${offer.id}-${input}-wizzy` }, (file) => {
    state.artwork = file;
    update();
  });
}

/** Moves by keyboard, one percent at a time. */
function scaleSlider(state, place) {
  const bar = element("span", { class: "bar" });
  const value = element("span", { class: "value" });
  const slider = element("mat-slider", { class: "scale-slider", tabindex: 0, role: "slider", "aria-label": "Scale" }, bar, value);
  const set = (scale) => {
    state.scale = Math.min(100, Math.max(1, scale));
    bar.style.width = `${state.scale}%`;
    value.textContent = `${state.scale}%`;
    place();
  };
  const steps = { Home: -100, End: 100, ArrowLeft: -1, ArrowRight: 1 };
  slider.addEventListener("keydown", (event) => {
    if (!(event.key in steps)) return;
    event.preventDefault();
    set(state.scale + steps[event.key]);
  });
  slider.addEventListener("click", (event) => set(Math.round((event.offsetX / slider.clientWidth) * 100)));
  set(state.scale);
  return slider;
}

function alignment(state, place) {
  const button = (id, label, key) =>
    element("button", { id, onclick: () => { state[key] = true; place(); } }, label);
  return element("div", { class: "alignment" },
    button("center-horizontal-btn", "Centre ↔", "centered_horizontally"),
    button("center-vertical-btn", "Centre ↕", "centered_vertically"),
    button("fill-artwork-btn", "Fill", "filled"));
}
