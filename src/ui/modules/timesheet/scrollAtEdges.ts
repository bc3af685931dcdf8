import { HEAD_HEIGHT } from "./TimeTable";

/** How near to the top or bottom of the view a drag scrolls it, and by how much a frame at most. */
const AUTO_SCROLL_EDGE = 56;
const AUTO_SCROLL_MAX_SPEED = 18;
/** A click is over by then. It would select what it scrolls past. */
const CLICK_MS = 250;

const speedAt = (depth: number) => Math.ceil(Math.min(1, depth / AUTO_SCROLL_EDGE) * AUTO_SCROLL_MAX_SPEED);

/** Scrolls the view while the pointer is held at its edge, faster the deeper. Ends with the function it returns. */
export function scrollAtEdges(view: Element, pointer: { y: number }, onScrolled: () => void): () => void {
  let last = view.scrollTop;
  let frame = 0;
  const start = setTimeout(step, CLICK_MS);
  function step() {
    const { top, bottom } = view.getBoundingClientRect();
    const intoTop = top + HEAD_HEIGHT + AUTO_SCROLL_EDGE - pointer.y;
    const intoBottom = pointer.y - (bottom - AUTO_SCROLL_EDGE);
    if (intoTop > 0) view.scrollTop -= speedAt(intoTop);
    else if (intoBottom > 0) view.scrollTop += speedAt(intoBottom);
    if (view.scrollTop !== last) {
      last = view.scrollTop;
      onScrolled();
    }
    frame = requestAnimationFrame(step);
  }
  return () => {
    clearTimeout(start);
    cancelAnimationFrame(frame);
  };
}
