import { useCallback, useSyncExternalStore } from "react";

/** The window is zoomed to about 200%. The same as `enlarged` in `theme.css`. */
export const ENLARGED_QUERY = "(max-width: 899px)";

/** Whether the window matches a media query. For styles alone, use variants such as `narrow:`. */
export function useMediaQuery(query: string): boolean {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const media = matchMedia(query);
      media.addEventListener("change", onChange);
      return () => media.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}
