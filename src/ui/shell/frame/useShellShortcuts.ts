import { useEffect } from "react";
import { useShellStore } from "@/ui/navigation/shellStore";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { refreshAll } from "@/ui/shell/refreshAll";

const isMac = window.api.platform === "darwin";

/** The side button of a mouse that means "back" everywhere. */
const BACK_BUTTON = 3;

/** A dialog would lose what is typed in it, and in a text field the same keys move the cursor. */
function backBlocked(target?: EventTarget | null): boolean {
  if (document.querySelector("[role=dialog], [role=alertdialog]")) return true;
  return (
    target instanceof HTMLElement &&
    (target.isContentEditable || ["INPUT", "TEXTAREA", "SELECT"].includes(target.tagName))
  );
}

/** Where the screen has a button for it, that knows more: it closes an editor alone. */
function goBack() {
  const button = document.querySelector<HTMLElement>("[data-back]");
  if (button) button.click();
  else goBackFromForm();
}

/** What a press of these keys does, or nothing when it isn't the frame's. */
function actionOf(event: KeyboardEvent): (() => void) | undefined {
  const { toggleSidebar, setPaletteOpen } = useShellStore.getState();
  const key = event.key.toLowerCase();
  if (key === "f5") return refreshAll;
  if (event.ctrlKey || event.metaKey) {
    const { zoomIn, zoomOut, resetZoom } = window.api.view;
    const action = {
      b: toggleSidebar,
      k: () => setPaletteOpen(true),
      "+": zoomIn,
      // The same key without Shift.
      "=": zoomIn,
      "-": zoomOut,
      "0": resetZoom,
    }[key];
    if (action) return action;
  }
  const isBack = isMac ? event.metaKey && key === "[" : event.altKey && key === "arrowleft";
  return isBack && !backBlocked(event.target) ? goBack : undefined;
}

/** The keys of the frame, and the mouse's own way back. They hold while the frame is shown. */
export function useShellShortcuts(): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const action = actionOf(event);
      if (!action) return;
      event.preventDefault();
      action();
    };
    const onMouseUp = (event: MouseEvent) => {
      if (event.button !== BACK_BUTTON || backBlocked()) return;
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
