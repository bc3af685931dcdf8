// Both maps stay in memory and are never stored, because dialogs may contain passwords. `useUnsavedDialogText` creates
// their keys.

/** Functions that return the current text of each open dialog. */
export const dialogTextReaders = new Map<string, () => unknown>();
/** The text of the dialogs that were open when the session ended. */
export const unsavedDialogText = new Map<string, unknown>();

/** Called before the end of a session closes the dialogs. If the same user opens them again, their text is restored. */
export function saveOpenDialogText(): void {
  for (const [dialogKey, readText] of dialogTextReaders) unsavedDialogText.set(dialogKey, readText());
}
