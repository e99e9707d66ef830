/**
 * Reads all boxes of the product dialog at once, since there may be dozens: each box, its first class name, whether it
 * is checked, and whether it can be clicked.
 */
export function readCheckboxes(dialog) {
  // Pages mark a checked box in several ways.
  const attributes = [
    "aria-checked",
    "aria-selected",
    "data-checked",
    "data-selected",
    "ng-reflect-model",
    "ng-reflect-checked",
  ];
  const lowercaseAttribute = (box, name) => (box.getAttribute(name) || "").toLowerCase();
  const hasCheckedIcon = (box) =>
    [...box.querySelectorAll("i.sci-icon")].some((icon) => {
      const classes = icon.getAttribute("class");
      return classes.includes("sci-check") && !classes.includes("sci-check-box-outline-blank");
    });
  const isChecked = (box) =>
    attributes.some((name) => ["true", "1", "checked", "selected"].includes(lowercaseAttribute(box, name))) ||
    (box.hasAttribute("checked") && box.getAttribute("checked") !== "false") ||
    [...box.classList].some((name) => ["checked", "selected", "active", "chosen"].includes(name.toLowerCase())) ||
    [...box.querySelectorAll("input[type='checkbox'], input[type='radio']")].some((input) => input.checked) ||
    hasCheckedIcon(box);
  const isOff = (element) =>
    element.matches(':disabled, [disabled]:not([disabled="false"]), [aria-disabled="true"], .disabled');
  // If the inputs of all boxes are disabled, they are only decoration.
  const doInputsCount = [...dialog.querySelectorAll("flowcheckbox input")].some((input) => !isOff(input));
  const isDisabled = (box) => isOff(box) || (doInputsCount && [...box.querySelectorAll("input")].some(isOff));
  return [...dialog.querySelectorAll("flowcheckbox[class*='-']")].map((box) => [
    box,
    box.getAttribute("class").split(" ")[0].trim(),
    isChecked(box),
    !isDisabled(box),
  ]);
}

/** Scrolls to a box and waits until the page has drawn it, which is when some pages add further boxes. */
export function scrollToBox(box) {
  box.scrollIntoView({ behavior: "instant", block: "center" });
  return new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
    // Don't wait for more than a second, since the browser may not draw pages in background tabs.
    setTimeout(resolve, 1000);
  });
}
