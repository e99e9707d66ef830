// The practice marketplace: one application for all addresses. Here stands which address shows which page.

import { designPage } from "./design_page.js";
import { reportErrors } from "./error_reporter.js";
import { homePage } from "./home_page.js";
import { codePage, continueShoppingPage, emailPage, offerPage, passwordPage } from "./sign_in_pages.js";
import { element, header, interrupt, later, settings } from "./page.js";
import { noteClicks, sendNote } from "./requests.js";
import { textFor } from "./script_errors.js";
import { coverPage } from "./survey.js";

const pages = [
  ["/signin", emailPage],
  ["/signin/password", passwordPage],
  ["/signin/continue-shopping", continueShoppingPage],
  ["/signin/code", codePage],
  ["/signin/offer", offerPage],
  ["/designs/new", designPage],
  [/^\/designs\/[^/]+\/edit$/, designPage],
  ["/", homePage],
];

const wanted = new URLSearchParams(location.search).get("page");
if (wanted) history.replaceState(null, "", wanted);
const address = location.pathname;
const entry = pages.find(([pattern]) => (pattern instanceof RegExp ? pattern.test(address) : pattern === address));
const page = entry ? entry[1] : () => element("p", {}, "There is nothing here.");

const explain = (error) =>
  element("div", {}, header(), element("main", {}, element("p", { class: "problem", role: "alert" }, textFor(error))));

if (settings.survey) coverPage();
if (settings.reports_errors) reportErrors();
noteClicks();
if (settings.note_pause > 0) setInterval(sendNote, settings.note_pause);
await later();
document.body.append(await Promise.resolve().then(page).catch(explain));
interrupt();
