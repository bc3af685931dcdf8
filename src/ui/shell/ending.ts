import { useAuthStore } from "@/ui/data/authStore";
import { isInputHeld, leaveFor } from "@/ui/kit/overlays/leaving";
import { unsavedForms } from "@/ui/navigation/unsavedForms";

/** What a user had typed when his session ended waits for him, and is named to nobody else. */
const openForms = () => (useAuthStore.getState().isAuthenticated ? unsavedForms() : []);

/** Goes where no form of a screen is kept. The user is asked first when he would lose what he typed. */
export function leaveForms(go: () => void): void {
  const forms = openForms().map((title) => `"${title}"`);
  leaveFor(go, forms.join(" and "));
}

/** Ends the page, and asks no second time, unless it goes on after all: an update may be refused. */
export const endPage = (end: () => void): void =>
  leaveForms(() => {
    window.removeEventListener("beforeunload", askBeforeClosing);
    const askAgain = () => window.addEventListener("beforeunload", askBeforeClosing);
    window.addEventListener("input", askAgain, { once: true });
    end();
  });

/** Keeps the window from closing until the user has said so, whatever closes it: its button, Alt F4 or the taskbar. */
export function askBeforeClosing(event: BeforeUnloadEvent): void {
  if (!isInputHeld() && openForms().length === 0) return;
  event.preventDefault();
  endPage(() => window.api.window.close());
}

/** Loads the page anew, which brings back what was typed. */
export function reloadPage(): void {
  window.removeEventListener("beforeunload", askBeforeClosing);
  window.location.reload();
}
