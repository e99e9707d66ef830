// Sign-in pages: email, password, and additional ones that a test can enable.

import { element, settings } from "./page.js";
import { request } from "./requests.js";

/** Returns a page with a form. The server responds with the next page or with an error that this one shows. */
function signInPage(title, fields, button, error) {
  const submit = async (event) => {
    event.preventDefault();
    const entered = Object.fromEntries(new FormData(event.target));
    const { next, error } = await request("POST", location.pathname, entered);
    if (next) return location.assign(next);
    page.replaceWith(signInPage(title, fields, button, error));
  };
  const page = element("main", { class: "sign-in" },
    element("div", { class: "brand" }, "Practice marketplace"),
    settings.decoys ? element("a", { href: "#" }, "Create") : null,
    element("form", { onsubmit: submit }, element("h1", {}, title),
      error ? element("p", { class: "problem", role: "alert" }, error) : null, fields(error), button()),
    element("p", { class: "hint" }, "This is a practice site. Nothing you enter leaves this computer."));
  return page;
}

const field = (label, attributes) => element("label", {}, label, element("input", attributes));

export const emailPage = () =>
  signInPage("Sign in",
    () => [field("Email", { id: "ap_email", name: "email", type: "email", value: settings.remembered_email })],
    () => element("button", { id: "continue", class: "btn-primary" }, "Continue"));

export const passwordPage = () =>
  signInPage("Sign in",
    (error) => [element("p", {}, settings.email), field("Password", { id: "ap_password", name: "password", type: "password" }),
      error && settings.asks_for_characters ? field("Characters in the picture", { name: "characters" }) : null],
    () => element("button", { id: "signInSubmit", class: "btn-primary" }, "Sign in"));

export const continueShoppingPage = () =>
  signInPage("Click the button below to continue shopping", () => [],
    () => element("button", { alt: "Continue shopping", class: "btn-primary" }, "Continue shopping"));

export const codePage = () =>
  signInPage("Two-step verification",
    () => [element("p", {}, "Enter the code we sent you. This practice site accepts any code."),
      field("Code", { id: "auth-mfa-otpcode", name: "code", autocomplete: "off" })],
    () => element("button", { id: "auth-signin-button", class: "btn-primary" }, "Sign in"));

export const offerPage = () =>
  signInPage("Add a phone number?", () => [field("Phone number", { name: "phone", type: "tel" })],
    () => element("button", { class: "btn-primary" }, "Add"));
