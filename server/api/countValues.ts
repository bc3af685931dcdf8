const [QUOTE, BACKSLASH, COMMA, OPENING_BRACKET, OPENING_BRACE] = ['"', "\\", ",", "[", "{"].map((sign) =>
  sign.charCodeAt(0),
);

/**
 * An upper estimate of the number of values in a JSON text. Counting stops above `limit`. Many values take long to
 * parse, while long strings don't.
 */
export function countValues(json: string, limit: number): number {
  let count = 1;
  for (let at = 0; at < json.length && count <= limit; at++) {
    const character = json.charCodeAt(at);
    if (character === COMMA || character === OPENING_BRACKET || character === OPENING_BRACE) count += 1;
    if (character === QUOTE) at = findStringEnd(json, at);
  }
  return count;
}

function findStringEnd(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end > 0; end = json.indexOf('"', end + 1)) {
    let before = end - 1;
    while (json.charCodeAt(before) === BACKSLASH) before -= 1;
    if ((end - before) % 2 === 1) return end;
  }
  return json.length;
}
