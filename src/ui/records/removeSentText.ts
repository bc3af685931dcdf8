/** Removes the sent text from a text field, and returns what the user has typed since then. */
export function removeSentText(sentText: string, currentText = ""): string {
  let start = 0;
  while (start < sentText.length && sentText[start] === currentText[start]) start++;
  const rest = sentText.slice(start);
  return currentText.endsWith(rest)
    ? currentText.slice(start, currentText.length - rest.length)
    : currentText;
}
