/** The place of the "@" that the words before the caret belong to. */
const lastAt = (text: string, caret: number): number => text.slice(0, caret).lastIndexOf("@");

/** What was typed after an "@" so far: the beginning of a name. Nothing once a space follows. */
export function activeMentionQuery(text: string, caret: number): string | undefined {
  const at = lastAt(text, caret);
  const query = text.slice(at + 1, caret);
  return at < 0 || /\s/.test(query) ? undefined : query;
}

/** Where a chosen name goes: from its "@" up to the caret. */
export const mentionStart = (text: string, caret: number): number => Math.max(0, lastAt(text, caret));
