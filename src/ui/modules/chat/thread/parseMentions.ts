import type { ChatParticipant } from "@/contract/chat";

/** A piece of a message: words, or a person who is called by "@" and his name. */
export type Segment = string | ChatParticipant;

/** Finds who is mentioned. A message holds nothing but the names, so whoever has left since is plain text. */
export function parseMentions(body: string, participants: readonly ChatParticipant[] = []): Segment[] {
  // "Ravi Kumar" before "Ravi".
  const candidates = [...participants].sort(
    (one, other) => other.displayName.length - one.displayName.length,
  );
  const segments: Segment[] = [];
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
