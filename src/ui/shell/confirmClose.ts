import { hasRunningChanges, waitForRunningChanges } from "@/ui/data/api/runningChanges";
import { useAuthStore } from "@/ui/data/authStore";
import { useNotesDraft } from "@/ui/data/notes";
import { confirmLeave, hasUnsavedDialogs } from "@/ui/kit/overlays/confirmLeave";
import { listRecordKindsWithDrafts, listUnsavedFormTitles } from "@/ui/records/unsavedForms";

/** Notes that couldn't be saved only exist in this window. */
const listUnsavedQuickNotes = () => (useNotesDraft.getState().hasFailed ? ['"Quick Notes"'] : []);

/**
 * Returns the names of forms and drafts with unsaved text, such as "Add Client" or "a chat". While no user is signed
 * in, the list is empty, because the last user's text must not be shown to other people.
 */
function listUnsavedInputLabels(): string[] {
  if (!useAuthStore.getState().isAuthenticated) return [];
  const forms = listUnsavedFormTitles().map((title) => `"${title}"`);
  const drafts = listRecordKindsWithDrafts().map((kind) =>
    /^[aeiou]/.test(kind) ? `an ${kind}` : `a ${kind}`,
  );
  return [...forms, ...drafts, ...listUnsavedQuickNotes()];
}

/** For actions that discard all unsaved text, such as signing out. If there is any, the user is asked first. */
export const confirmLeaveApp = (onLeave: () => void): void =>
  confirmLeave(onLeave, listUnsavedInputLabels().join(" and "));

/**
 * Like `confirmLeaveApp`, for actions that close the window. Closing it doesn't ask a second time. However, if the
 * window stays open, for example because an update can't be installed, and the user types again, closing asks again.
 */
export const confirmQuit = (onQuit: () => void): void =>
  confirmLeaveApp(() => {
    window.removeEventListener("beforeunload", confirmClose);
    const askOnNextClose = () => window.addEventListener("beforeunload", confirmClose);
    window.addEventListener("input", askOnNextClose, { once: true });
    onQuit();
  });

/**
 * Keeps the window open until the user has agreed to lose unsaved text, and all running changes are saved. This also
 * works if the window is closed by Alt F4 or the taskbar.
 */
export function confirmClose(event: BeforeUnloadEvent): void {
  const close = () => waitForRunningChanges().then(() => window.api.window.close());
  const hasUnsavedInput = hasUnsavedDialogs() || listUnsavedInputLabels().length > 0;
  if (!hasUnsavedInput && !hasRunningChanges()) return;
  event.preventDefault();
  if (hasUnsavedInput) confirmQuit(close);
  else close();
}

/** Forms keep their text when the window reloads, so only open dialogs and unsaved notes need a confirmation. */
export const reloadWindow = (): void =>
  confirmLeave(() => {
    window.removeEventListener("beforeunload", confirmClose);
    window.location.reload();
  }, listUnsavedQuickNotes().join());
