import { useEffect, useRef } from "react";

/**
 * Whoever goes elsewhere by keyboard goes on there: his focus left with the screen before, or stands on the way to
 * this one. A screen whose first field has taken the focus keeps it.
 */
export function useFocusOnArrival<Part extends HTMLElement>(place: string) {
  const part = useRef<Part>(null);
  const lastPlace = useRef(place);
  useEffect(() => {
    if (lastPlace.current === place) return;
    lastPlace.current = place;
    if (!part.current?.contains(document.activeElement)) part.current?.focus();
  }, [place]);
  return part;
}
