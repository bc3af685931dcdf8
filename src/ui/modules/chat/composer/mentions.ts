interface Mention {
  /** What was typed after the "@" so far: the beginning of a name. */
  query: string;
  /** Where it stands, from its "@" on. */
  start: number;
  end: number;
}

/** The mention that is being typed at the caret. None once a space follows. */
export function activeMention(text: string, caret: number): Mention | undefined {
  const start = text.slice(0, caret).lastIndexOf("@");
  const query = text.slice(start + 1, caret);
  return start < 0 || /\s/.test(query) ? undefined : { query, start, end: caret };
}
