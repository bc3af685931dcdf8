import { type RefObject, useLayoutEffect } from "react";

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;
type Size = Pick<DOMRect, "width" | "height">;

const FROM_EDGE = 20;
const FROM_OTHERS = 10;

const overlaps = (one: Box, other: Box) =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

/** How far from the window's right and lower edges a box stands that covers no footer, nor the button that comes next. */
export function freeCorner(
  box: Size,
  footers: readonly Box[],
  buttons: readonly Box[],
  window: Size,
): { right: number; bottom: number } {
  const at = (right: number, bottom: number): Box => ({
    left: window.width - right - box.width,
    right: window.width - right,
    top: window.height - bottom - box.height,
    bottom: window.height - bottom,
  });
  /** The lowest place above all of them. */
  const above = (right: number, others: readonly Box[]) => {
    let bottom = FROM_EDGE;
    for (const other of [...others].sort((one, next) => next.top - one.top)) {
      if (overlaps(at(right, bottom), other)) bottom = window.height - other.top + FROM_OTHERS;
    }
    return { right, bottom };
  };
  // Above a button there is often the field that has to be corrected, so beside it is better.
  const besideOne = buttons.map(({ left }) => window.width - left + FROM_OTHERS);
  const free = [FROM_EDGE, ...besideOne]
    .filter((right) => at(right, 0).left >= FROM_EDGE)
    .map((right) => above(right, footers))
    .find(({ right, bottom }) => !buttons.some((button) => overlaps(at(right, bottom), button)));
  return free ?? above(FROM_EDGE, [...footers, ...buttons]);
}

/**
 * Keeps a box in the window's lower right corner, but clear of what one wants to press there: primary buttons, and all
 * that stand in a `footer`, be it a dialog's, a form's or a table's pager.
 */
export function useFreeCorner(box: RefObject<HTMLElement | null>, isShown: boolean): void {
  useLayoutEffect(() => {
    const element = box.current;
    if (!element || !isShown) return;
    // Nobody presses what lies under an open dialog.
    const boxesOf = (selector: string) =>
      [...document.querySelectorAll(selector)]
        .filter((other) => other !== element && !other.closest("[aria-hidden=true]"))
        .map((other) => other.getBoundingClientRect());
    function place() {
      const { right, bottom } = freeCorner(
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
  }, [box, isShown]);
}
