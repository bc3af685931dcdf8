interface Mention {
  /** The typed part of the name, without the "@". */
  query: string;
  /** The index of the "@" in the text. */
  start: number;
  end: number;
}

/** Returns the mention that is being typed at the cursor. A space ends it. */
export function findActiveMention(text: string, cursor: number): Mention | undefined {
  const start = text.slice(0, cursor).lastIndexOf("@");
  const query = text.slice(start + 1, cursor);
  return start < 0 || /\s/.test(query) ? undefined : { query, start, end: cursor };
}
