import { useCallback, useSyncExternalStore } from "react";

/** As in `theme.css`: a page that is enlarged to twice its size. */
export const ENLARGED = "(max-width: 899px)";

/** Whether the window is as the media query says, where more than its looks depend on it. */
export function useMedia(query: string): boolean {
  const follow = useCallback(
    (onChange: () => void) => {
      const media = matchMedia(query);
      media.addEventListener("change", onChange);
      return () => media.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(follow, () => matchMedia(query).matches);
}
