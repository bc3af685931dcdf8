import { type RefObject, useLayoutEffect } from "react";

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;
type Size = Pick<DOMRect, "width" | "height">;

const EDGE_MARGIN = 20;
const OBSTACLE_MARGIN = 10;

const overlaps = (one: Box, other: Box) =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

/** Returns a box's distances from the window's right and bottom edges at which it covers no footer and no button. */
export function findFreeCorner(
  size: Size,
  footers: readonly Box[],
  buttons: readonly Box[],
  windowSize: Size,
): { right: number; bottom: number } {
  const boxAt = (right: number, bottom: number): Box => ({
    left: windowSize.width - right - size.width,
    right: windowSize.width - right,
    top: windowSize.height - bottom - size.height,
    bottom: windowSize.height - bottom,
  });
  /** Finds the lowest position above all obstacles. */
  const placeAbove = (right: number, obstacles: readonly Box[]) => {
    let bottom = EDGE_MARGIN;
    for (const other of [...obstacles].sort((one, next) => next.top - one.top)) {
      if (overlaps(boxAt(right, bottom), other)) bottom = windowSize.height - other.top + OBSTACLE_MARGIN;
    }
    return { right, bottom };
  };
  // A position beside a button is better than one above it, because the field to correct is often above.
  const besideButtons = buttons.map(({ left }) => windowSize.width - left + OBSTACLE_MARGIN);
  const freePlace = [EDGE_MARGIN, ...besideButtons]
    .filter((right) => boxAt(right, 0).left >= EDGE_MARGIN)
    .map((right) => placeAbove(right, footers))
    .find(({ right, bottom }) => !buttons.some((button) => overlaps(boxAt(right, bottom), button)));
  return freePlace ?? placeAbove(EDGE_MARGIN, [...footers, ...buttons]);
}

/**
 * Places a box in the window's lower right corner, but without covering primary buttons or any `footer` of a dialog,
 * form or table.
 */
export function useFreeCorner(boxRef: RefObject<HTMLElement | null>, isShown: boolean): void {
  useLayoutEffect(() => {
    const element = boxRef.current;
    if (!element || !isShown) return;
    // Leaves out elements behind an open dialog, which can't be clicked.
    const boxesOf = (selector: string) =>
      [...document.querySelectorAll(selector)]
        .filter((other) => other !== element && !other.closest("[aria-hidden=true]"))
        .map((other) => other.getBoundingClientRect());
    function place() {
      const { right, bottom } = findFreeCorner(
        element!.getBoundingClientRect(),
        boxesOf("footer"),
        boxesOf("[data-primary]:not(footer *)"),
        { width: innerWidth, height: innerHeight },
      );
      element!.style.right = `${right}px`;
      element!.style.bottom = `${bottom}px`;
    }
    place();
    const observer = new MutationObserver(place);
    observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ["aria-hidden"] });
    window.addEventListener("resize", place);
    return () => {
      observer.disconnect();
      window.removeEventListener("resize", place);
    };
  }, [boxRef, isShown]);
}
