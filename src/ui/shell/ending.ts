import { isInputHeld, leaveFor } from "@/ui/kit/overlays/leaving";
import { unsavedForms } from "@/ui/navigation/unsavedForms";

/** Ends the page. The user is asked first when he would lose what he typed. */
export function endPage(end: () => void): void {
  const forms = unsavedForms().map((title) => `"${title}"`);
  leaveFor(() => {
    window.removeEventListener("beforeunload", askBeforeClosing);
    end();
  }, forms.join(" and "));
}

/** Keeps the window from closing until the user has said so, whatever closes it: its button, Alt F4 or the taskbar. */
export function askBeforeClosing(event: BeforeUnloadEvent): void {
  if (!isInputHeld() && unsavedForms().length === 0) return;
  event.preventDefault();
  endPage(() => window.api.window.close());
}

/** Loads the page anew, which brings back what was typed. */
export function reloadPage(): void {
  window.removeEventListener("beforeunload", askBeforeClosing);
  window.location.reload();
}
