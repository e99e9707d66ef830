// Mistakes in the pages' own scripts. They fail the test, since a script that ends early makes the site kinder than the
// test wants it.

/** What a page says to its visitor, as opposed to a mistake. */
export class Complaint extends Error {}

function report({ error, reason = error, message }) {
  if (reason instanceof Complaint) return;
  navigator.sendBeacon("/api/script-errors", reason?.stack ?? message ?? String(reason));
}

addEventListener("error", report);
addEventListener("unhandledrejection", report);

/** Returns an error's text for the visitor. Reports a mistake, though it was caught. */
export function textFor(error) {
  report({ error });
  return error.message;
}
