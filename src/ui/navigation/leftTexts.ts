// In memory alone: dialogs hold passwords.

/** What reads the text of each open dialog, by its place. */
export const openTexts = new Map<string, () => unknown>();
/** What stood in the dialogs that the end of a session has closed. */
export const leftTexts = new Map<string, unknown>();

/** Before a session's end closes the dialogs: the same user finds his text when he opens them again. */
export function leaveOpenTexts(): void {
  for (const [place, read] of openTexts) leftTexts.set(place, read());
}
