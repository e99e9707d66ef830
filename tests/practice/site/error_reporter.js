// Imitation of a third-party error reporter, which sends its reports to another host.

import { element } from "./page.js";

/** Returns the browser's original `fetch`, from a new frame if a script has replaced the page's. */
function untouchedFetch() {
  if (String(window.fetch).includes("[native code]")) return window.fetch;
  const frame = document.head.appendChild(element("iframe", { hidden: true }));
  const { fetch } = frame.contentWindow;
  frame.remove();
  return fetch.bind(window);
}

/** Reports the visit, clicks and errors. Reads each response, because unread ones get no performance entry. */
export function reportErrors() {
  const send = untouchedFetch();
  const address = `https://127.0.0.1:${location.port}/api/analytics/report`;
  const report = ({ type }) =>
    send(address, { method: "POST", body: JSON.stringify({ type }) }).then((response) => response.text()).catch(() => {});
  report({ type: "visit" });
  for (const type of ["click", "error", "unhandledrejection"]) addEventListener(type, report, true);
}
