// What the pages ask the server, and what they send it.

import { later, modes, settings } from "./page.js";
import { Complaint } from "./script_errors.js";

const { RequestWay, SideRequest } = modes;
const { fetch: storedFetch } = window;
const inBlob = (body) => (typeof body === "string" ? new Blob([body], { type: "application/json" }) : body);
const ways = {
  [RequestWay.StoredFetch]: storedFetch,
  [RequestWay.Request]: (address, options) => fetch(new Request(address, options)),
  [RequestWay.Blob]: (address, options) => fetch(address, { ...options, body: inBlob(options.body) }),
};

/** A broken connection or the wrong page as an answer is no mistake in a script. */
const complain = ({ message }) => {
  throw new Complaint(message);
};

/** Sends a request and gives the answer. An error's text is the server's. */
export async function request(method, address, body, signal) {
  const isFile = body instanceof Blob || body instanceof FormData;
  const send = ways[settings.hides_requests ? RequestWay.StoredFetch : settings.request_way] ?? window.fetch;
  const answer = await send(address, { method, signal, body: body === undefined || isFile ? body : JSON.stringify(body) })
    .catch(complain);
  if (answer.status === 401) {
    location.assign("/signin");
    return new Promise(() => {}); // the page is on its way out
  }
  const page = /\/designs\/([^/]+)\/edit$/.exec(answer.url);
  if (page) return { id: page[1] };
  const content = await answer.json().catch(complain);
  if (!answer.ok) throw new Complaint(content.error);
  return content;
}

/** What changes a design, and notes that matter to nobody. Some sites have one address for both, or another host. */
export function send(address, content) {
  const host = settings.other_host ? `https://api.${location.host}` : "";
  const session = settings.other_host ? `?session=${settings.session}` : "";
  if (!settings.one_address) return request("POST", host + address + session, content);
  return request("POST", `${host}/api/all${session}`, { address, content });
}

/** Nobody waits for the answer. */
export const sendNote = (kind = SideRequest.Accepted) => send(`/api/notes/${kind}`, {}).catch(() => {});

export function noteClicks() {
  const note = (send) => document.addEventListener("click", send, true);
  if (settings.notes_clicks) note(() => navigator.sendBeacon(`/api/notes/${SideRequest.Accepted}`, "{}"));
  if (settings.click_note_delay > 0) note(() => later(settings.click_note_delay).then(() => sendNote("click")));
}
