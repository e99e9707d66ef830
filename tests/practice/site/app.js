// Entry point of the practice marketplace, a single-page application. The URL determines which page it shows.

import { designPage } from "./design_page.js";
import { reportErrors } from "./error_reporter.js";
import { homePage } from "./home_page.js";
import { codePage, continueShoppingPage, emailPage, offerPage, passwordPage } from "./sign_in_pages.js";
import { delay, element, header, settings, showAlert } from "./page.js";
import { reportClicks, sendAnalytics } from "./requests.js";
import { textFor } from "./script_errors.js";
import { showSurvey } from "./survey.js";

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

const requestedPath = new URLSearchParams(location.search).get("page");
if (requestedPath) history.replaceState(null, "", requestedPath);
const path = location.pathname;
const route = pages.find(([pattern]) => (pattern instanceof RegExp ? pattern.test(path) : pattern === path));
const page = route ? route[1] : () => element("p", {}, "This page doesn't exist.");

const errorPage = (error) =>
  element("div", {}, header(), element("main", {}, element("p", { class: "problem", role: "alert" }, textFor(error))));

if (settings.survey_target) showSurvey();
if (settings.reports_errors) reportErrors();
reportClicks();
if (settings.analytics_interval > 0) setInterval(sendAnalytics, settings.analytics_interval);
await delay();
document.body.append(await Promise.resolve().then(page).catch(errorPage));
showAlert();
