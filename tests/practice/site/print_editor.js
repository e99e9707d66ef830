// Artwork and its position on each printable side of a product.

import { delay, element, settings } from "./page.js";
import { fileInput, picture } from "./uploads.js";

const trashIcon = "data:image/svg+xml," + encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16" fill="none" stroke="#b42318" stroke-width="1.4">' +
  '<path d="M3 4h10M6 4V2.5h4V4M4.5 4l.6 9.5h5.8l.6-9.5M7 6.5v4.5M9 6.5v4.5"/></svg>');

/** Calls `show` with true once the page has loaded the design's artwork settings. Until then, the editor shows default
 * settings: if they load late, first calls `show` with false. */
export function showWhenLoaded(design, show) {
  const isLate = Boolean(design.id) && settings.default_print_time > 0;
  show(!isLate);
  if (isLate) delay(settings.default_print_time).then(() => show(true));
}

/** Returns an element whose controls edit the visible side, and a function that updates the artwork shown. */
export function printEditor(offer, product, design, artworkChanged) {
  const section = element("div", { class: "part print" });
  let shown = null;
  const show = (name) => {
    shown = side(offer, product[name], name, design, artworkChanged);
    section.replaceChildren(...sideButtons(offer, name, show), shown.content);
  };
  show("front");
  return { part: section, showArtwork: () => shown.showArtwork() };
}

/** Returns a side's artwork. The front shows the design's artwork until that is deleted or replaced on the product. */
export const artworkOf = (side, name, design) =>
  side.artwork ?? (name === "front" && side.deletions === 0 ? design.artwork : null);

function sideButtons(offer, current, show) {
  if (offer.group !== "garment") return [];
  const open = async (name) => {
    await delay();
    show(name);
  };
  const button = (name, label) =>
    element("button", { class: `btn-${name.toUpperCase()}${name === current ? " current" : ""}`, onclick: () => open(name) }, label);
  return [element("div", { class: "sides" }, button("front", "Front"), button("back", "Back"))];
}

/** Returns a side's image and controls. Changing the artwork replaces only the image, so the controls stay valid. */
function side(offer, state, name, design, artworkChanged) {
  const print = element("div", { class: "print-area" });
  let isLoaded = false;
  const place = () => {
    const image = print.querySelector("img.print");
    if (image) image.style = placement(state);
  };
  const remove = async () => {
    if (settings.keeps_front_artwork && name === "front") return;
    state.artwork = null;
    state.deletions += 1;
    await delay();
    artworkChanged();
  };
  const showArtwork = () => {
    const file = isLoaded ? artworkOf(state, name, design) : null;
    const hasButton = offer.group !== "accessory" && (file || settings.keeps_delete_buttons);
    print.replaceChildren(...(file ? [printedImage(file)] : []), ...(hasButton ? [deleteButton(remove)] : []));
    place();
    if (!settings.removes_used_fields || !field) return;
    if (file) field.remove();
    else controls.append(field);
  };
  const onUploaded = (file) => {
    state.artwork = file;
    isLoaded = true;
    artworkChanged();
  };

  const field = upload(offer, name, onUploaded);
  const controls = element("div", { class: "controls" }, scaleSlider(state, design, place), alignment(state, place), field);
  showWhenLoaded(design, (isNowLoaded) => {
    isLoaded ||= isNowLoaded;
    showArtwork();
  });
  const view = element("div", { class: "product" }, productPicture(offer), print);
  return { content: element("div", { class: "side" }, view, controls), showArtwork };
}

/** Returns a picture of the product without artwork. The artwork's image is a separate element that covers it. */
const productPicture = (offer) =>
  element("img", { class: "product-picture", src: `/site/${offer.group}.svg`, alt: offer.title });

function printedImage(file) {
  const image = picture(file);
  image.className = "print";
  return image;
}

const deleteButton = (remove) =>
  element("img", { class: "delete-button", src: trashIcon, alt: "Delete artwork", onclick: remove });

function placement(state) {
  const size = state.filled ? 100 : state.scale;
  const left = state.filled || state.centered_horizontally ? (100 - size) / 2 : 0;
  const top = state.filled || state.centered_vertically ? (100 - size) / 2 : 0;
  return `width: ${size}%; height: ${size}%; left: ${left}%; top: ${top}%`;
}

/** Returns an upload for the back of garments or the only side of drinkware; null for all other sides. */
function upload(offer, name, onUploaded) {
  const uploads = { garment: { back: "BACK" }, drinkware: { front: "DESIGN" } };
  const input = uploads[offer.group]?.[name];
  return input ? fileInput("Upload artwork", { id: `${offer.id}-${input}-wizzy` }, onUploaded) : null;
}

/** Returns a slider that the arrow keys move by one percent. */
function scaleSlider(state, design, place) {
  const bar = element("span", { class: "bar" });
  const value = element("span", { class: "value" });
  const unit = settings.scales_by_factor ? 0.01 : 1;
  const range = { "aria-valuemin": settings.min_scale * unit, "aria-valuemax": 100 * unit };
  const slider = element("mat-slider", { class: "scale-slider", tabindex: 0, role: "slider", "aria-label": "Scale", ...range }, bar, value);
  const show = (scale) => {
    bar.style.width = `${scale}%`;
    value.textContent = settings.scales_by_factor ? scale * unit : `${scale}%`;
    slider.setAttribute("aria-valuenow", scale * unit);
  };
  const set = (scale) => {
    state.scale = Math.min(100, Math.max(settings.min_scale, scale));
    show(state.scale);
    place();
  };
  const steps = { Home: -100, End: 100, ArrowLeft: -1, ArrowRight: 1 };
  slider.addEventListener("keydown", (event) => {
    if (!(event.key in steps)) return;
    event.preventDefault();
    set(state.scale + steps[event.key]);
  });
  slider.addEventListener("click", (event) => set(Math.round((event.offsetX / slider.clientWidth) * 100)));
  showWhenLoaded(design, (isLoaded) => show(isLoaded ? state.scale : 100));
  return slider;
}

/** Returns buttons that align the artwork. They stay pressed, because an alignment can't be undone. */
function alignment(state, place) {
  const button = (id, label, key) => {
    const control = element("button", { id, "aria-pressed": String(state[key]) }, label);
    control.addEventListener("click", () => {
      state[key] = true;
      control.setAttribute("aria-pressed", "true");
      place();
    });
    return control;
  };
  return element("div", { class: "alignment" },
    button("center-horizontal-btn", "Center ↔", "centered_horizontally"),
    button("center-vertical-btn", "Center ↕", "centered_vertically"),
    button("fill-artwork-btn", "Fill", "filled"));
}
