import { useEffect } from "react";
import { useShellStore } from "@/ui/navigation/shellStore";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { refreshAll } from "@/ui/shell/refreshAll";

const isMac = window.api.platform === "darwin";

/** The value of `MouseEvent.button` for the "Back" button at the side of a mouse. */
const MOUSE_BACK_BUTTON = 3;

/** Going back could discard the text in an open dialog. In a text field, the same keys move the cursor. */
function isBackBlocked(target?: EventTarget | null): boolean {
  if (document.querySelector("[role=dialog], [role=alertdialog]")) return true;
  return (
    target instanceof HTMLElement &&
    (target.isContentEditable || ["INPUT", "TEXTAREA", "SELECT"].includes(target.tagName))
  );
}

/**
 * Clicks the screen's own Back button if there is one. On some screens, this button closes an open editor instead of
 * leaving the screen.
 */
function goBack() {
  const button = document.querySelector<HTMLElement>("[data-back]");
  if (button) button.click();
  else goBackFromForm();
}

/** Returns undefined if the pressed keys aren't a shortcut of the frame. */
function findShortcutAction(event: KeyboardEvent): (() => void) | undefined {
  const { toggleSidebar, setPaletteOpen } = useShellStore.getState();
  const key = event.key.toLowerCase();
  if (key === "f5") return refreshAll;
  if (event.ctrlKey || event.metaKey) {
    const { zoomIn, zoomOut, resetZoom } = window.api.view;
    const action = {
      b: toggleSidebar,
      k: () => setPaletteOpen(true),
      "+": zoomIn,
      // The key "+" without Shift.
      "=": zoomIn,
      "-": zoomOut,
      "0": resetZoom,
    }[key];
    if (action) return action;
  }
  const isBack = isMac ? event.metaKey && key === "[" : event.altKey && key === "arrowleft";
  return isBack && !isBackBlocked(event.target) ? goBack : undefined;
}

/** Handles the frame's keyboard shortcuts, and the mouse's "Back" button. */
export function useShellShortcuts(): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const action = findShortcutAction(event);
      if (!action) return;
      event.preventDefault();
      action();
    };
    const onMouseUp = (event: MouseEvent) => {
      if (event.button !== MOUSE_BACK_BUTTON || isBackBlocked()) return;
      event.preventDefault();
      goBack();
    };
    window.addEventListener("keydown", onKeyDown);
    window.addEventListener("mouseup", onMouseUp);
    return () => {
      window.removeEventListener("keydown", onKeyDown);
      window.removeEventListener("mouseup", onMouseUp);
    };
  }, []);
}
