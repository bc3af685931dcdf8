/** The element whose `title` was set here. */
let titledElement: HTMLElement | null = null;

function findTruncatedElement(target: EventTarget | null) {
  for (let element = target as HTMLElement | null; element; element = element.parentElement) {
    if (element.scrollWidth > element.clientWidth && getComputedStyle(element).textOverflow === "ellipsis") {
      return element;
    }
  }
  return null;
}

/** Shows the full text of every truncated element in a tooltip. */
document.addEventListener("mouseover", ({ target }) => {
  const truncated = findTruncatedElement(target);
  if (truncated === titledElement) return;
  titledElement?.removeAttribute("title");
  titledElement = truncated?.title ? null : truncated;
  if (titledElement) titledElement.title = titledElement.textContent;
});
