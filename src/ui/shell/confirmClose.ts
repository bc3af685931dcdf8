import { hasRunningChanges, waitForRunningChanges } from "@/ui/data/api/runningChanges";
import { useAuthStore } from "@/ui/data/authStore";
import { useNotesDraft } from "@/ui/data/notes";
import { confirmLeave, hasUnsavedDialogs } from "@/ui/kit/overlays/confirmLeave";
import { listUnsavedFormTitles, listUnsentDraftKinds } from "@/ui/records/unsavedForms";

/** The server can't be reached, and only this page has them. */
const unsavedNotes = () => (useNotesDraft.getState().hasFailed ? ['"Quick Notes"'] : []);

/** Where something would be lost with the page. What waits for a user whose session ended is named to nobody else. */
function placesTypedIn(): string[] {
  if (!useAuthStore.getState().isAuthenticated) return [];
  const forms = listUnsavedFormTitles().map((title) => `"${title}"`);
  const drafts = listUnsentDraftKinds().map((kind) => (/^[aeiou]/.test(kind) ? `an ${kind}` : `a ${kind}`));
  return [...forms, ...drafts, ...unsavedNotes()];
}

/** Goes where nothing that was typed is kept. The user is asked first when he would lose some of it. */
export const leaveForms = (go: () => void): void => confirmLeave(go, placesTypedIn().join(" and "));

/** Ends the page, and asks no second time, unless it goes on after all: an update may be refused. */
export const endPage = (end: () => void): void =>
  leaveForms(() => {
    window.removeEventListener("beforeunload", confirmClose);
    const askAgain = () => window.addEventListener("beforeunload", confirmClose);
    window.addEventListener("input", askAgain, { once: true });
    end();
  });

/**
 * Keeps the window from closing until the user has said so and what he has changed is saved, whatever closes it: its
 * button, Alt F4 or the taskbar.
 */
export function confirmClose(event: BeforeUnloadEvent): void {
  const close = () => waitForRunningChanges().then(() => window.api.window.close());
  const isTypedIn = hasUnsavedDialogs() || placesTypedIn().length > 0;
  if (!isTypedIn && !hasRunningChanges()) return;
  event.preventDefault();
  if (isTypedIn) endPage(close);
  else close();
}

/** Loads the page anew, which brings back what was typed in forms. */
export const reloadPage = (): void =>
  confirmLeave(() => {
    window.removeEventListener("beforeunload", confirmClose);
    window.location.reload();
  }, unsavedNotes().join());
