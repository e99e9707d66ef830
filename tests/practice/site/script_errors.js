// Reports unexpected errors in the pages' scripts. Each one fails the test, because the page may no longer behave as
// the test expects.

/** Error that the page shows to the user. It is expected, so it isn't reported and doesn't fail the test. */
export class UserError extends Error {}

// While the browser leaves the page, it cancels pending requests. These aren't errors of the page.
let isLeaving = false;
addEventListener("beforeunload", () => (isLeaving = true));

/** Reports an "error" or "unhandledrejection" event. */
export function report({ error, reason = error, message }) {
  if (isLeaving || reason instanceof UserError) return;
  navigator.sendBeacon("/api/script-errors", reason?.stack ?? message ?? String(reason));
}

addEventListener("error", report);
addEventListener("unhandledrejection", report);

/** Returns the error's message for the user. Also reports the error unless it is a UserError. */
export function textFor(error) {
  report({ error });
  return error.message;
}
