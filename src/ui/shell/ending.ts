import { useAuthStore } from "@/ui/data/authStore";
import { allDone, isUnderWay } from "@/ui/data/engine/underWay";
import { useNotesDraft } from "@/ui/data/notes";
import { isInputHeld, leaveFor } from "@/ui/kit/overlays/leaving";
import { unsavedForms, unsentDrafts } from "@/ui/records/unsavedForms";

/** The server can't be reached, and only this page has them. */
const unsavedNotes = () => (useNotesDraft.getState().hasFailed ? ['"Quick Notes"'] : []);

/** Where something would be lost with the page. What waits for a user whose session ended is named to nobody else. */
function placesTypedIn(): string[] {
  if (!useAuthStore.getState().isAuthenticated) return [];
  const forms = unsavedForms().map((title) => `"${title}"`);
  const drafts = unsentDrafts().map((kind) => (/^[aeiou]/.test(kind) ? `an ${kind}` : `a ${kind}`));
  return [...forms, ...drafts, ...unsavedNotes()];
}

/** Goes where nothing that was typed is kept. The user is asked first when he would lose some of it. */
export const leaveForms = (go: () => void): void => leaveFor(go, placesTypedIn().join(" and "));

/** Ends the page, and asks no second time, unless it goes on after all: an update may be refused. */
export const endPage = (end: () => void): void =>
  leaveForms(() => {
    window.removeEventListener("beforeunload", askBeforeClosing);
    const askAgain = () => window.addEventListener("beforeunload", askBeforeClosing);
    window.addEventListener("input", askAgain, { once: true });
    end();
  });

/**
 * Keeps the window from closing until the user has said so and what he has changed is saved, whatever closes it: its
 * button, Alt F4 or the taskbar.
 */
export function askBeforeClosing(event: BeforeUnloadEvent): void {
  const close = () => allDone().then(() => window.api.window.close());
  const isTypedIn = isInputHeld() || placesTypedIn().length > 0;
  if (!isTypedIn && !isUnderWay()) return;
  event.preventDefault();
  if (isTypedIn) endPage(close);
  else close();
}

/** Loads the page anew, which brings back what was typed in forms. */
export const reloadPage = (): void =>
  leaveFor(() => {
    window.removeEventListener("beforeunload", askBeforeClosing);
    window.location.reload();
  }, unsavedNotes().join());
