// Modal dialogs. A dialog is in the document only while it is open, since all dialogs share the same CSS classes.

import { animationTime, delay, element, showAlert } from "./page.js";

/** Opens a dialog after a short delay and returns a function that closes it. `buttons` receives the same function and
 * returns the dialog's buttons. */
export async function openDialog(title, content, buttons) {
  await delay();
  const dialog = element("div", { class: "modal", role: "dialog" });
  // The dialog closes after a delay, as if it were fading out. It blocks clicks on the page until it is gone.
  const close = () => delay(animationTime).then(() => dialog.remove());
  dialog.append(
    element("div", { class: "modal-content" },
      element("div", { class: "modal-header" }, title),
      element("div", { class: "modal-body" }, content),
      element("div", { class: "modal-footer" }, buttons(close))));
  document.body.append(dialog);
  showAlert();
  return close;
}
