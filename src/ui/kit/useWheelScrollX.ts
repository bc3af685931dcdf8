interface WheelTurn {
  ctrlKey: boolean;
  deltaX: number;
  deltaY: number;
}

interface Strip {
  scrollLeft: number;
  scrollWidth: number;
  clientWidth: number;
}

/** Whether the mouse wheel should scroll the strip sideways. Otherwise it zooms or scrolls the screen as usual. */
export function canScrollStrip(strip: Strip, { ctrlKey, deltaX, deltaY }: WheelTurn): boolean {
  if (ctrlKey || Math.abs(deltaY) <= Math.abs(deltaX)) return false;
  const end = strip.scrollWidth - strip.clientWidth;
  if (end <= 0) return false;
  // In a zoomed window, scrolling ends a fraction of a pixel before the end.
  return deltaY < 0 ? strip.scrollLeft > 0 : strip.scrollLeft < end - 1;
}

function addWheelListener(strip: HTMLElement | null) {
  if (!strip) return;
  const onWheel = (event: WheelEvent) => {
    if (!canScrollStrip(strip, event)) return;
    event.preventDefault();
    strip.scrollLeft += event.deltaY;
  };
  // React's own listeners are passive, so they couldn't prevent the screen from scrolling too.
  strip.addEventListener("wheel", onWheel, { passive: false });
  return () => strip.removeEventListener("wheel", onWheel);
}

/** Lets the mouse wheel scroll a strip sideways. The returned function is the strip's `ref`. */
export const useWheelScrollX = () => addWheelListener;
