/** An argument of an IMAP command. A list in parentheses is an array. */
export type ImapArgument = string | ImapArgument[];

/** Announces that the given number of bytes follows on the next line: "{42}". */
const LITERAL_LENGTH = /\{(\d+)\+?\}\r\n$/;

/**
 * Returns a function that combines received data into complete commands. A long text, or one with special characters,
 * arrives as a literal: its sender announces the length, and sends the text after `requestLiteral` was called.
 */
export function createCommandReader(requestLiteral: () => void, handleCommand: (command: string) => void) {
  let command = "";
  let missingLiteralBytes = 0;
  return (data: string) => {
    let rest = data;
    while (rest) {
      const end = missingLiteralBytes || rest.indexOf("\r\n") + 2;
      if (!missingLiteralBytes && end === 1) {
        command += rest;
        return;
      }
      const chunk = rest.slice(0, end);
      rest = rest.slice(chunk.length);
      command += chunk;
      if (missingLiteralBytes) {
        missingLiteralBytes -= chunk.length;
        continue;
      }
      const [, length] = command.match(LITERAL_LENGTH) ?? [];
      if (length) {
        missingLiteralBytes = Number(length);
        requestLiteral();
      } else {
        handleCommand(command);
        command = "";
      }
    }
  };
}

const ARGUMENT =
  /\s*(?:(?<open>\()|(?<close>\))|"(?<quoted>(?:\\.|[^"\\])*)"|\{(?<length>\d+)\+?\}\r\n|(?<atom>(?:[^\s()[\]"]|\[[^\]]*\])+))/y;

/** Splits a command into its tag, its name and its arguments. */
export function parseCommand(command: string): ImapArgument[] {
  // The last list is the innermost one whose parenthesis is still open.
  const openLists: ImapArgument[][] = [[]];
  const pattern = new RegExp(ARGUMENT);
  for (let match = pattern.exec(command); match; match = pattern.exec(command)) {
    const { open, close, quoted, length, atom } = match.groups!;
    const list = openLists.at(-1)!;
    if (open) {
      const innerList: ImapArgument[] = [];
      list.push(innerList);
      openLists.push(innerList);
    } else if (close) openLists.pop();
    else if (length) {
      list.push(command.slice(pattern.lastIndex, pattern.lastIndex + Number(length)));
      pattern.lastIndex += Number(length);
    } else list.push(atom ?? quoted.replace(/\\(.)/g, "$1"));
  }
  return openLists[0];
}
