/** Returns the URL of each link to a design's edit page, and the surrounding text without that of other designs. */
export function readDesignLinks() {
  const links = [...document.querySelectorAll('a[href*="/designs/"][href*="/edit"]')];
  const hasNoOtherDesign = (element, link) =>
    links.every((other) => other.href === link.href || !element.contains(other));
  return links.map((link) => {
    let element = link;
    while (element.parentElement && hasNoOtherDesign(element.parentElement, link)) element = element.parentElement;
    return [link.href, element.textContent];
  });
}
