const [QUOTE, BACKSLASH, COMMA, LIST, RECORD] = ['"', "\\", ",", "[", "{"].map((sign) => sign.charCodeAt(0));

/**
 * How many values a JSON text may hold, counted until they are more than `most`. They take long to read, and texts don't,
 * however long.
 */
export function countValues(json: string, most: number): number {
  let count = 1;
  for (let at = 0; at < json.length && count <= most; at++) {
    const sign = json.charCodeAt(at);
    if (sign === COMMA || sign === LIST || sign === RECORD) count += 1;
    if (sign === QUOTE) at = endOfText(json, at);
  }
  return count;
}

function endOfText(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end > 0; end = json.indexOf('"', end + 1)) {
    let before = end - 1;
    while (json.charCodeAt(before) === BACKSLASH) before -= 1;
    if ((end - before) % 2 === 1) return end;
  }
  return json.length;
}
