import { useEffect } from "react";

/** Ctrl, Shift and a letter do this while the screen is shown. Nothing without an action. */
export function useShortcut(letter: string, action: (() => void) | false): void {
  useEffect(() => {
    if (!action) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (!event.ctrlKey || !event.shiftKey || event.key.toLowerCase() !== letter) return;
      event.preventDefault();
      action();
    };
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [letter, action]);
}
