// A survey that covers a part of the page as soon as it is there. It goes when it is closed or answered.

import { element, settings } from "./page.js";
import { request } from "./requests.js";

function survey() {
  const answer = async () => {
    await request("POST", "/api/survey", {});
    made.remove();
  };
  if (settings.asks_for_cookies) return cookieQuestion(answer);
  const made = element("div", { class: "survey", role: "dialog", "aria-label": "Survey" },
    element("p", {}, "Do you like to sell here?"),
    element("button", { onclick: answer }, "Yes"),
    element("button", { onclick: answer }, "No"),
    settings.polite_survey
      ? element("button", { onclick: () => made.remove() }, "No, thanks")
      : element("button", { class: "close", "aria-label": "Close", onclick: () => made.remove() }, "×"));
  return made;
}

/** Whatever one clicks here is an answer. */
const cookieQuestion = (answer) =>
  element("div", { class: "survey", role: "dialog", "aria-label": "Your choice" },
    element("p", {}, "We use cookies & more to remember what you like."),
    ["Accept all", "Only what is needed", "No, thanks"].map((choice) => element("button", { onclick: answer }, choice)));

export function coverPage() {
  const observer = new MutationObserver(() => {
    const part = document.querySelector(settings.survey);
    if (!part) return;
    observer.disconnect();
    part.append(survey());
  });
  observer.observe(document, { childList: true, subtree: true });
}
