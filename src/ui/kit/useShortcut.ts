import { useEffect } from "react";

/** Calls `action` when the user presses Ctrl+Shift and the letter. `false` disables the shortcut. */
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
