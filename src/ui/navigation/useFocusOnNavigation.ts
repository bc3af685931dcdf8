import { useEffect, useRef } from "react";

/**
 * Moves the focus to the container when `viewKey` changes, so that keyboard users continue on the new screen. If a
 * field of the new screen already has the focus, it stays there. Returns the container's ref.
 */
export function useFocusOnNavigation<Container extends HTMLElement>(viewKey: string) {
  const container = useRef<Container>(null);
  const lastPlace = useRef(viewKey);
  useEffect(() => {
    if (lastPlace.current === viewKey) return;
    lastPlace.current = viewKey;
    if (!container.current?.contains(document.activeElement)) container.current?.focus();
  }, [viewKey]);
  return container;
}
