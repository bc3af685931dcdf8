import { isInputHeld, leaveFor } from "@/ui/kit/overlays/leaving";
import { unsavedForms } from "@/ui/navigation/unsavedForms";

/** Goes where no form of a screen is kept. The user is asked first when he would lose what he typed. */
export function leaveForms(go: () => void): void {
  const forms = unsavedForms().map((title) => `"${title}"`);
  leaveFor(go, forms.join(" and "));
}

/** Ends the page, and asks no second time. */
export const endPage = (end: () => void): void =>
  leaveForms(() => {
    window.removeEventListener("beforeunload", askBeforeClosing);
    end();
  });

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
