/**
 * Splits a message into text and mentioned participants, such as "@Ravi Kumar". People who have left the chat stay
 * plain text.
 */
export function parseMentions<Person extends { displayName: string }>(
  body: string,
  participants: readonly Person[] = [],
): (string | Person)[] {
  // Longer names first, because "@Ravi Kumar" also starts with "@Ravi".
  const candidates = [...participants].sort(
    (one, other) => other.displayName.length - one.displayName.length,
  );
  const segments: (string | Person)[] = [];
  let text = "";
  for (let index = 0; index < body.length; ) {
    const participant =
      body[index] === "@" &&
      candidates.find(({ displayName }) => displayName && body.startsWith(displayName, index + 1));
    if (participant) {
      if (text) segments.push(text);
      segments.push(participant);
      text = "";
      index += participant.displayName.length + 1;
    } else {
      text += body[index];
      index += 1;
    }
  }
  return text ? [...segments, text] : segments;
}
