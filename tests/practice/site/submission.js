// The end of the page: save the design as a draft, or publish it.

import { openDialog } from "./dialog.js";
import { productsAreKnown } from "./late_products.js";
import { element, later, modes, settings } from "./page.js";
import { send, sendNote } from "./requests.js";
import { entryOf, hasChanges, isReviewed, noteSaved } from "./saved_design.js";
import { Complaint, textFor } from "./script_errors.js";
import { offDuringUploads } from "./uploads.js";

const { EarlierSave, RequiredField, SideRequest } = modes;

export function submission(design) {
  const message = element("p", { class: "message", role: "status" });
  const tell = (text, isProblem = false) => {
    message.textContent = text;
    message.classList.toggle("problem", isProblem);
  };
  const attempt = (action) => async () => {
    tell("");
    try {
      await action();
    } catch (error) {
      tell(textFor(error), true);
    }
  };

  const newField = settings.required_field ? element("input", { required: true, "aria-label": "Age group" }) : null;
  const requireField = (...clicks) => {
    if (!clicks.includes(settings.required_field) || newField.value) return;
    const isSaidByBrowser = settings.required_field === RequiredField.Browser && !newField.reportValidity();
    throw new Complaint(isSaidByBrowser ? "" : "Choose an age group.");
  };

  const saveDraft = attempt(async () => {
    requireField(...Object.values(RequiredField));
    await save(design, "draft");
    if (settings.leads_drafts_home) return location.assign("/");
    showAddress(design);
    tell("Your draft is saved.");
  });
  const ask = attempt(async () => {
    requireField(RequiredField.FirstClick, RequiredField.Browser);
    if (settings.publishes_by_number === EarlierSave.BeforeLastClick) await saveFirst(design);
    confirmPublishing(publish);
  });
  const publish = attempt(async () => {
    requireField(RequiredField.LastClick);
    const saved = settings.publishes_by_number ? publishByNumber(design) : save(design, "publish");
    if (settings.ends_early) showCreation(design);
    await saved;
    if (!settings.keeps_address) showAddress(design);
    if (!settings.ends_early) await showCreation(design);
  });

  let isClosed = false;
  const closePublishing = () => {
    tell(settings.closed_publishing, true);
    isClosed = true;
  };
  if (settings.closed_publishing) document.addEventListener("input", closePublishing);
  const isOff = () => isReviewed() || (settings.saves_only_changes && !hasChanges(design));
  return element("section", { class: "panel submission" }, message, newField,
    offDuringUploads(element("button", { id: "draft-button", onclick: saveDraft }, "Save draft"), isOff),
    offDuringUploads(
      element("button", { id: "submit-button", class: "btn-primary", onclick: ask }, "Publish"),
      () => isClosed || isOff()));
}

async function save(design, action) {
  if (settings.side_request === SideRequest.Blocked) fetch("https://notes.invalid/", { method: "POST" }).catch(() => {});
  else if (settings.side_request) sendNote(settings.side_request);
  if (settings.check_time > 0) {
    await sendNote();
    await later(settings.check_time);
  }
  if (settings.address_first && !design.id) {
    design.id = crypto.randomUUID().slice(-12).toUpperCase();
    showAddress(design);
    await later();
  }
  await productsAreKnown;
  const entry = structuredClone({ ...entryOf(design), action });
  const saved = await send(`/api/designs/${design.id || "new"}`, entry);
  if (!saved.id) throw new Complaint(saved.error ?? saved.message ?? "This title is not allowed.");
  design.id = saved.id;
  noteSaved(entry);
  await later();
}

async function saveFirst(design) {
  await save(design, "draft");
  if (!settings.keeps_address) showAddress(design);
}

/** The publication itself names only the design, whose texts were saved before. */
async function publishByNumber(design) {
  if (settings.publishes_by_number === EarlierSave.AfterLastClick) await saveFirst(design);
  await send(`/api/publications/${design.id}`, {});
}

/** Some sites keep a new design from its artwork on, and whatever is typed later, without being asked. */
export function saveEarly(app, design) {
  let saving = Promise.resolve();
  const keep = () => {
    saving = saving.then(later).then(async () => {
      if (!design.artwork) return;
      const saved = await send(`/api/designs/${design.id || "new"}`, { ...design, action: "draft" });
      design.id = saved.id;
      showAddress(design);
    });
  };
  document.addEventListener("uploads", keep);
  app.addEventListener("input", keep);
}

const editAddress = (id) => `/designs/${id}/edit`;

const showAddress = (design) => history.replaceState(null, "", editAddress(design.id));

function confirmPublishing(publish) {
  openDialog("Publish your design?", element("p", {}, "Your products will be offered in all selected markets."), (close) => [
    element("button", { onclick: close }, "Cancel"),
    element("button", { class: "btn-primary btn-submit", onclick: () => { close(); publish(); } }, "Publish"),
  ]);
}

/** The products are there when the button to the designs is. */
async function showCreation(design) {
  const closeProgress = await openDialog("Creating products…", element("p", {}, "This may take a moment."), () => []);
  for (let sent = 0; sent < settings.creation_requests; ++sent) {
    await later(settings.creation_time / settings.creation_requests);
    await sendNote();
  }
  if (settings.creation_requests === 0) await later(settings.creation_time);
  closeProgress();
  await openDialog("Your products are on their way", [element("p", {}, "They appear in the shops soon."), ...links(design)], () => [
    element("button", { id: "redirect-manage", onclick: () => location.assign("/") }, "Manage your designs"),
  ]);
}

function links(design) {
  const ids = [design.id, ...Array.from({ length: settings.design_links }, (_, index) => `ANOTHER${index + 1}`)];
  return ids.slice(0, settings.design_links).map((id) => element("a", { href: editAddress(id) }, `Edit design ${id}`));
}
