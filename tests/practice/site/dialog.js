// A dialog stands in the page only while it is open: pages find its buttons by what all dialogs have in common.

import { element, interrupt, later, settings } from "./page.js";

/** Opens after a moment. The buttons get the function that closes the dialog. */
export async function openDialog(title, content, buttons) {
  await later();
  const dialog = element("div", { class: "modal", role: "dialog" });
  // It fades away over what it has changed, which can be seen before it can be clicked.
  const close = () => later(3 * settings.element_delay).then(() => dialog.remove());
  dialog.append(
    element("div", { class: "modal-content" },
      element("div", { class: "modal-header" }, title),
      element("div", { class: "modal-body" }, content),
      element("div", { class: "modal-footer" }, buttons(close))));
  document.body.append(dialog);
  interrupt();
  return close;
}
