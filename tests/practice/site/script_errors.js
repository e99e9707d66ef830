// Reports bugs in the pages' scripts. Each bug fails the test, because it may disable behavior that the test needs.

/** Error that the page shows to the user, as opposed to a bug in a script. */
export class UserError extends Error {}

function report({ error, reason = error, message }) {
  if (reason instanceof UserError) return;
  navigator.sendBeacon("/api/script-errors", reason?.stack ?? message ?? String(reason));
}

addEventListener("error", report);
addEventListener("unhandledrejection", report);

/** Returns the error's message for the user. If the error is a bug, reports it as well. */
export function textFor(error) {
  report({ error });
  return error.message;
}
