import { HEADER_HEIGHT } from "./TimeTable";

/** Dragging scrolls while the pointer is at most this many pixels from the top or bottom. */
const AUTO_SCROLL_EDGE = 56;
/** In pixels for each animation frame. */
const AUTO_SCROLL_MAX_SPEED = 18;
/** Scrolling starts with a delay. Otherwise, a click near the edge would scroll and select more than one slot. */
const SCROLL_DELAY_MS = 250;

/** Returns pixels for each animation frame. */
const getScrollSpeed = (pixelsIntoEdge: number) =>
  Math.ceil(Math.min(1, pixelsIntoEdge / AUTO_SCROLL_EDGE) * AUTO_SCROLL_MAX_SPEED);

/** Scrolls while the pointer is near the edge, faster if it is nearer. Returns a function that stops this. */
export function scrollAtEdges(
  scrollArea: Element,
  pointerPosition: { y: number },
  onScroll: () => void,
): () => void {
  let lastScrollTop = scrollArea.scrollTop;
  let animationFrame = 0;
  const delayTimer = setTimeout(scrollStep, SCROLL_DELAY_MS);
  function scrollStep() {
    const { top, bottom } = scrollArea.getBoundingClientRect();
    const depthAtTop = top + HEADER_HEIGHT + AUTO_SCROLL_EDGE - pointerPosition.y;
    const depthAtBottom = pointerPosition.y - (bottom - AUTO_SCROLL_EDGE);
    if (depthAtTop > 0) scrollArea.scrollTop -= getScrollSpeed(depthAtTop);
    else if (depthAtBottom > 0) scrollArea.scrollTop += getScrollSpeed(depthAtBottom);
    if (scrollArea.scrollTop !== lastScrollTop) {
      lastScrollTop = scrollArea.scrollTop;
      onScroll();
    }
    animationFrame = requestAnimationFrame(scrollStep);
  }
  return () => {
    clearTimeout(delayTimer);
    cancelAnimationFrame(animationFrame);
  };
}
