// Last section of the design page, with the buttons that save the design as a draft or publish it.

import { openDialog } from "./dialog.js";
import { productsLoaded } from "./late_products.js";
import { delay, element, modes, settings } from "./page.js";
import { send, sendAnalytics } from "./requests.js";
import { entryOf, hasChanges, isReviewed, rememberSaved } from "./saved_design.js";
import { textFor, UserError } from "./script_errors.js";
import { disabledDuringUploads } from "./uploads.js";

const { SaveTime, RequiredField, AnalyticsOutcome } = modes;

export function submission(design) {
  const message = element("p", { class: "message", role: "status" });
  const showMessage = (text, isProblem = false) => {
    message.textContent = text;
    message.classList.toggle("problem", isProblem);
  };
  const attempt = (action) => async () => {
    showMessage("");
    try {
      await action();
    } catch (error) {
      showMessage(textFor(error), true);
    }
  };

  const extraField = settings.required_field ? element("input", { required: true, "aria-label": "Age group" }) : null;
  const requireField = (...clicks) => {
    if (!clicks.includes(settings.required_field) || extraField.value) return;
    const isShownByBrowser = settings.required_field === RequiredField.Browser && !extraField.reportValidity();
    const isInDialog = settings.required_field === RequiredField.Dialog;
    if (isInDialog) openDialog("Not saved", "Choose an age group.", (close) => element("button", { onclick: close }, "OK"));
    throw new UserError(isShownByBrowser || isInDialog ? "" : "Choose an age group.");
  };

  const saveDraft = attempt(async () => {
    requireField(...Object.values(RequiredField));
    await save(design, "draft");
    if (settings.returns_home_after_draft) return location.assign("/");
    openEditPage(design);
    showMessage("Your draft is saved.");
  });
  const startPublishing = attempt(async () => {
    requireField(RequiredField.FirstClick, RequiredField.Browser);
    if (settings.publishes_by_id === SaveTime.BeforeLastClick) await saveBeforePublishing(design);
    confirmPublishing(publish);
  });
  const publish = attempt(async () => {
    requireField(RequiredField.LastClick);
    const saved = settings.publishes_by_id ? publishById(design) : save(design, "publish");
    if (settings.confirms_early) showCreation(design);
    await saved;
    if (!settings.keeps_address) openEditPage(design);
    if (!settings.confirms_early) await showCreation(design);
  });

  let isPublishingBlocked = false;
  const blockPublishing = () => {
    showMessage(settings.publishing_error, true);
    isPublishingBlocked = true;
  };
  if (settings.publishing_error) document.addEventListener("input", blockPublishing);
  const isDisabled = () => isReviewed() || (settings.saves_only_changes && !hasChanges(design));
  return element("section", { class: "panel submission" }, message, extraField,
    disabledDuringUploads(element("button", { id: "draft-button", onclick: saveDraft }, "Save draft"), isDisabled),
    disabledDuringUploads(
      element("button", { id: "submit-button", class: "btn-primary", onclick: startPublishing }, "Publish"),
      () => isPublishingBlocked || isDisabled()));
}

async function save(design, action) {
  if (settings.analytics_outcome === AnalyticsOutcome.Blocked) fetch("https://analytics.invalid/", { method: "POST" }).catch(() => {});
  else if (settings.analytics_outcome) sendAnalytics(settings.analytics_outcome);
  if (settings.validation_time > 0) {
    await sendAnalytics();
    await delay(settings.validation_time);
  }
  if (settings.address_first && !design.id) {
    design.id = crypto.randomUUID().slice(-12).toUpperCase();
    showAddress(design);
    await delay();
  }
  await productsLoaded;
  const entry = structuredClone({ ...entryOf(design), action });
  const saved = await send(`/api/designs/${design.id || "new"}`, entry);
  if (!saved.id) throw new UserError(saved.error ?? saved.message ?? "This title is not allowed.");
  design.id = saved.id;
  rememberSaved(entry);
  await delay();
}

async function saveBeforePublishing(design) {
  await save(design, "draft");
  if (!settings.keeps_address) openEditPage(design);
}

/** Publishes with a request that contains only the design's ID. The design itself is saved separately. */
async function publishById(design) {
  if (settings.publishes_by_id === SaveTime.AfterLastClick) await saveBeforePublishing(design);
  await send(`/api/publications/${design.id}`, {});
}

/** Saves a new design as a draft once it has artwork, and again whenever something is entered, as some sites do. */
export function autosave(app, design) {
  let saving = Promise.resolve();
  const saveDraft = () => {
    saving = saving.then(delay).then(async () => {
      if (!design.artwork) return;
      const saved = await send(`/api/designs/${design.id || "new"}`, { ...design, action: "draft" });
      design.id = saved.id;
      showAddress(design);
    });
  };
  document.addEventListener("uploads", saveDraft);
  app.addEventListener("input", saveDraft);
}

const editAddress = (id) => `/designs/${id}/edit`;

const showAddress = (design) => history.replaceState(null, "", editAddress(design.id));

/** Shows the address of a saved design. If it is new, renders the page again without loading it, as routers do. */
function openEditPage(design) {
  if (location.pathname === editAddress(design.id)) return;
  showAddress(design);
  document.dispatchEvent(new Event("new-address"));
}

function confirmPublishing(publish) {
  openDialog("Publish your design?", element("p", {}, "Your products will be offered in all selected markets."), (close) => [
    element("button", { onclick: close }, "Cancel"),
    element("button", { class: "btn-primary btn-submit", onclick: () => { close(); publish(); } }, "Publish"),
  ]);
}

/** Shows the progress of creating the products, then a dialog with the button "Manage your designs". */
async function showCreation(design) {
  const progress = [element("p", {}, "This can take a few minutes."), element("progress", {})];
  const closeProgress = await openDialog("Creating products…", progress, (close) => [
    element("button", { onclick: close }, "Close"),
  ]);
  for (let sent = 0; sent < settings.creation_requests; ++sent) {
    await delay(settings.creation_time / settings.creation_requests);
    await sendAnalytics();
  }
  if (settings.creation_requests === 0) await delay(settings.creation_time);
  closeProgress();
  await openDialog("Your products are on their way", [element("p", {}, "They will be available soon."), ...links(design)], () => [
    element("button", { id: "redirect-manage", onclick: () => location.assign("/") }, "Manage your designs"),
  ]);
}

function links(design) {
  const ids = [design.id, ...Array.from({ length: settings.design_links }, (_, index) => `ANOTHER${index + 1}`)];
  return ids.slice(0, settings.design_links).map((id) => element("a", { href: editAddress(id) }, `Edit design ${id}`));
}
