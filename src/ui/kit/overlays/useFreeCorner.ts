import { type RefObject, useLayoutEffect } from "react";

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

const FROM_EDGE = 20;
const FROM_FOOTER = 10;

const overlaps = (one: Box, other: Box) =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

/** How far up from the window's lower edge a box stands that covers no footer. */
export function freeBottom(
  { left, right, height }: { left: number; right: number; height: number },
  footers: readonly Box[],
  windowHeight: number,
): number {
  let bottom = FROM_EDGE;
  for (const footer of [...footers].sort((one, other) => other.top - one.top)) {
    const lowest = windowHeight - bottom;
    if (overlaps({ left, right, top: lowest - height, bottom: lowest }, footer))
      bottom = windowHeight - footer.top + FROM_FOOTER;
  }
  return bottom;
}

/**
 * Keeps a box in the window's lower right corner, but above what one wants to press there. Whatever holds such
 * buttons is a `footer`: a dialog's, a form's, a table's pager.
 */
export function useFreeCorner(box: RefObject<HTMLElement | null>, isShown: boolean): void {
  useLayoutEffect(() => {
    const element = box.current;
    if (!element || !isShown) return;
    function place() {
      const footers = [...document.querySelectorAll("footer")].filter((footer) => footer !== element);
      const boxes = footers.map((footer) => footer.getBoundingClientRect());
      element!.style.bottom = `${freeBottom(element!.getBoundingClientRect(), boxes, innerHeight)}px`;
    }
    place();
    const observer = new MutationObserver(place);
    observer.observe(document.body, { childList: true, subtree: true });
    window.addEventListener("resize", place);
    return () => {
      observer.disconnect();
      window.removeEventListener("resize", place);
    };
  }, [box, isShown]);
}
