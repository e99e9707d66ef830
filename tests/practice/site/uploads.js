// Picture files: choosing one sends it to the server at once.

import { element, later, request, settings } from "./page.js";

let running = 0;

function announce(change) {
  running += change;
  document.dispatchEvent(new Event("uploads"));
}

/** Gives back the button, which is off as long as a file is on its way. */
export function offDuringUploads(button) {
  const update = () => (button.disabled = running > 0);
  document.addEventListener("uploads", update);
  update();
  return button;
}

/** Gives the file's id and name. */
async function upload(file, place) {
  announce(+1);
  try {
    await later(settings.upload_time);
    return await request("POST", `/api/files?name=${encodeURIComponent(file.name)}&place=${place}`, file);
  } finally {
    announce(-1);
  }
}

/** The input itself is hidden, as on the real site: people see the area around it. Its id says where the file goes;
 * the design's own has none. */
export function fileInput(label, attributes, take) {
  const input = element("input", {
    type: "file", accept: "image/png", hidden: true, ...attributes,
    onchange: async () => {
      if (input.files.length > 0) take(await upload(input.files[0], input.id));
    },
  });
  return element("label", { class: "drop-zone" }, label, input);
}

export const picture = (file) => element("img", { src: `/files/${file.id}`, alt: file.name });
