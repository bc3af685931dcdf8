interface Turn {
  ctrlKey: boolean;
  deltaX: number;
  deltaY: number;
}

interface Strip {
  scrollLeft: number;
  scrollWidth: number;
  clientWidth: number;
}

/** Whether a strip takes a turn of the wheel, or leaves it to zooming, to its own sideways scrolling or to the page. */
export function takesTurn(strip: Strip, { ctrlKey, deltaX, deltaY }: Turn): boolean {
  if (ctrlKey || Math.abs(deltaY) <= Math.abs(deltaX)) return false;
  const end = strip.scrollWidth - strip.clientWidth;
  if (end <= 0) return false;
  // A zoomed window stops a fraction of a pixel before the end.
  return deltaY < 0 ? strip.scrollLeft > 0 : strip.scrollLeft < end - 1;
}

function attach(strip: HTMLElement | null) {
  if (!strip) return;
  const onWheel = (event: WheelEvent) => {
    if (!takesTurn(strip, event)) return;
    event.preventDefault();
    strip.scrollLeft += event.deltaY;
  };
  // React's own wheel listeners are passive: with them the page would scroll too.
  strip.addEventListener("wheel", onWheel, { passive: false });
  return () => strip.removeEventListener("wheel", onWheel);
}

/** Lets an ordinary mouse wheel scroll a horizontal strip. Give the result to the strip as its `ref`. */
export const useWheelScrollX = () => attach;
