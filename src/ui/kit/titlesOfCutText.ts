/** The element that has a title from here. */
let titled: HTMLElement | null = null;

function cutTextAt(target: EventTarget | null) {
  for (let element = target as HTMLElement | null; element; element = element.parentElement) {
    if (element.scrollWidth > element.clientWidth && getComputedStyle(element).textOverflow === "ellipsis") {
      return element;
    }
  }
  return null;
}

/** Wherever a text is cut for want of room, the pointer brings up the whole of it. */
document.addEventListener("mouseover", ({ target }) => {
  const cut = cutTextAt(target);
  if (cut === titled) return;
  titled?.removeAttribute("title");
  titled = cut?.title ? null : cut;
  if (titled) titled.title = titled.textContent;
});
