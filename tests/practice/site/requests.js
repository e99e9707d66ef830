// Requests that the pages send to the server.

import { delay, modes, settings } from "./page.js";
import { UserError } from "./script_errors.js";

const { FetchVariant, AnalyticsOutcome, SaveFault } = modes;
const { fetch: storedFetch } = window;
const inBlob = (body) => (typeof body === "string" ? new Blob([body], { type: "application/json" }) : body);
const fetchVariants = {
  [FetchVariant.Fetch]: (address, options) => window.fetch(address, options),
  [FetchVariant.StoredFetch]: storedFetch,
  [FetchVariant.Request]: (address, options) => fetch(new Request(address, options)),
  [FetchVariant.Blob]: (address, options) => fetch(address, { ...options, body: inBlob(options.body) }),
};

/** Sends a request with XMLHttpRequest, as most UI libraries do. Returns the same as `fetch`. */
const sendXmlHttpRequest = (address, { method, body, signal }) =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.onload = () => {
      const { status, responseURL: url, responseText } = request;
      resolve({ status, url, ok: status < 400, json: async () => JSON.parse(responseText) });
    };
    request.onerror = request.onabort = () => reject(new Error("The marketplace can't be reached."));
    signal?.addEventListener("abort", () => request.abort());
    request.open(method, address);
    request.send(body);
  });

/** Turns a network error or an unexpected response into an error for the user, because neither is a bug in a script. */
const throwUserError = ({ message }) => {
  throw new UserError(message);
};

/** Sends a request and returns the JSON of the response. Throws the server's error message. */
export async function request(method, address, body, signal) {
  const isFile = body instanceof Blob || body instanceof FormData;
  const send = fetchVariants[settings.hides_requests ? FetchVariant.StoredFetch : settings.fetch_variant] ?? sendXmlHttpRequest;
  const response = await send(address, { method, signal, body: body === undefined || isFile ? body : JSON.stringify(body) })
    .catch(throwUserError);
  if (response.status === 401) {
    location.assign("/signin");
    return new Promise(() => {}); // never resolves: the browser is leaving the page
  }
  const page = /\/designs\/([^/]+)\/edit$/.exec(response.url);
  if (page) return { id: page[1] };
  const content = await response.json().catch(throwUserError);
  if (!response.ok) throw new UserError(content.error);
  return content;
}

/** Returns the server for a request; "" for the page's own. Lost saves go to one that doesn't exist. */
function hostFor(address) {
  if (settings.save_fault === SaveFault.Lost && !address.startsWith("/api/analytics/")) return "https://lost.invalid";
  return settings.other_host ? `https://api.${location.host}` : "";
}

/** Sends a save, publication or analytics request. Tests can choose a single URL or another host for all of them. */
export function send(address, content) {
  const host = hostFor(address);
  const session = settings.other_host ? `?session=${settings.session}` : "";
  if (!settings.uses_single_url) return request("POST", host + address + session, content);
  return request("POST", `${host}/api/all${session}`, { address, content });
}

/** Sends an analytics request. Errors are ignored. */
export const sendAnalytics = (kind = AnalyticsOutcome.Accepted) => send(`/api/analytics/${kind}`, {}).catch(() => {});

export function reportClicks() {
  const onClick = (report) => document.addEventListener("click", report, true);
  if (settings.sends_click_beacons) onClick(() => navigator.sendBeacon(`/api/analytics/${AnalyticsOutcome.Accepted}`, "{}"));
  if (settings.click_report_delay > 0) onClick(() => delay(settings.click_report_delay).then(() => sendAnalytics("click")));
}
