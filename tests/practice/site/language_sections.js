// Sections of the listing form that open and close, as those of common UI libraries do.

import { animationTime, delay, element, settings } from "./page.js";

/** Returns a section for each content, whose ID is a language code. Only the first section is open. */
export function languageSections(contents, names) {
  const sections = contents.map((content, index) =>
    languageSection(content, names[content.id], index === 0 && !settings.starts_with_closed_sections));
  for (const section of sections) {
    section.button.addEventListener("click", () => {
      section.toggle();
      const others = sections.filter((other) => other !== section && other.isOpen());
      if (settings.opens_one_section) others.forEach((other) => other.toggle());
    });
  }
  return sections.map(({ part }) => part);
}

/** Returns a section and its controls. While it is closed, its content isn't in the page, but keeps what was typed. */
function languageSection(content, name, isOpenAtFirst) {
  const button = element("button", { "aria-controls": content.id, "aria-expanded": String(isOpenAtFirst) }, name);
  const part = element("div", { class: "language" }, element("div", { id: `${content.id}-header` }, button), content);
  const isOpen = () => button.getAttribute("aria-expanded") === "true";
  const stop = () => {
    content.className = isOpen() ? "collapse show" : "collapse";
    if (!isOpen() && !settings.keeps_closed_sections) content.remove();
  };
  const toggle = async () => {
    button.setAttribute("aria-expanded", !isOpen());
    if (isOpen()) part.append(content);
    content.className = "collapsing";
    const heights = ["0", `${content.scrollHeight}px`];
    content.animate({ height: isOpen() ? heights : heights.reverse() }, animationTime);
    await delay(animationTime);
    stop();
  };
  stop();
  return { part, button, isOpen, toggle };
}
