// Survey that covers an element of the page until it is closed or answered.

import { element, settings } from "./page.js";
import { request } from "./requests.js";

function survey() {
  const answer = async ({ target }) => {
    await request("POST", "/api/survey", {});
    target.closest(".survey").remove();
  };
  if (settings.shows_cookie_prompt) return cookieQuestion(answer);
  const dialog = element("div", { class: "survey", role: "dialog", "aria-label": "Survey" },
    element("p", {}, "Do you enjoy selling here?"),
    element("button", { onclick: answer }, "Yes"),
    element("button", { onclick: answer }, "No"),
    settings.polite_survey
      ? element("button", { onclick: () => dialog.remove() }, "No, thanks")
      : element("button", { class: "close", "aria-label": "Close", onclick: () => dialog.remove() }, "×"));
  return dialog;
}

/** Returns a cookie prompt. Every button, even "No, thanks", counts as an answer. */
const cookieQuestion = (answer) =>
  element("div", { class: "survey", role: "dialog", "aria-label": "Your choice" },
    element("p", {}, "We use cookies & more to remember what you like."),
    ["Accept all", "Only what is needed", "No, thanks"].map((choice) => element("button", { onclick: answer }, choice)));

export function showSurvey() {
  const observer = new MutationObserver(() => {
    const part = document.querySelector(settings.survey_target);
    if (!part) return;
    observer.disconnect();
    part.append(survey());
  });
  observer.observe(document, { childList: true, subtree: true });
}
