/** What stays in a box once its text was sent: what was typed since, wherever the cursor stood. */
export function typedSince(sent: string, now = ""): string {
  let start = 0;
  while (start < sent.length && sent[start] === now[start]) start++;
  const rest = sent.slice(start);
  return now.endsWith(rest) ? now.slice(start, now.length - rest.length) : now;
}
