/**
 * A message in pieces: words, and the people who are called by "@" and their names. It holds nothing but these, so whoever
 * has left since is plain text.
 */
export function parseMentions<Person extends { displayName: string }>(
  body: string,
  participants: readonly Person[] = [],
): (string | Person)[] {
  // "Ravi Kumar" before "Ravi".
  const candidates = [...participants].sort(
    (one, other) => other.displayName.length - one.displayName.length,
  );
  const segments: (string | Person)[] = [];
  let words = "";
  for (let place = 0; place < body.length; ) {
    const mentioned =
      body[place] === "@" &&
      candidates.find(({ displayName }) => displayName && body.startsWith(displayName, place + 1));
    if (mentioned) {
      if (words) segments.push(words);
      segments.push(mentioned);
      words = "";
      place += mentioned.displayName.length + 1;
    } else {
      words += body[place];
      place += 1;
    }
  }
  return words ? [...segments, words] : segments;
}
