/** A word of a command, or several in brackets. */
export type Word = string | Word[];

const LITERAL = /\{(\d+)\+?\}\r\n$/;

/**
 * Puts commands together as they come in. What is long or has letters of its own follows its length, once the other side
 * has said that it may.
 */
export function commandReader(goOn: () => void, take: (command: string) => void) {
  let command = "";
  let missing = 0;
  return (text: string) => {
    let rest = text;
    while (rest) {
      const end = missing || rest.indexOf("\r\n") + 2;
      if (!missing && end === 1) {
        command += rest;
        return;
      }
      const taken = rest.slice(0, end);
      rest = rest.slice(taken.length);
      command += taken;
      if (missing) {
        missing -= taken.length;
        continue;
      }
      const [, length] = command.match(LITERAL) ?? [];
      if (length) {
        missing = Number(length);
        goOn();
      } else {
        take(command);
        command = "";
      }
    }
  };
}

const WORD =
  /\s*(?:(?<open>\()|(?<close>\))|"(?<quoted>(?:\\.|[^"\\])*)"|\{(?<length>\d+)\+?\}\r\n|(?<atom>(?:[^\s()[\]"]|\[[^\]]*\])+))/y;

export function wordsOf(command: string): Word[] {
  const lists: Word[][] = [[]];
  const pattern = new RegExp(WORD);
  for (let found = pattern.exec(command); found; found = pattern.exec(command)) {
    const { open, close, quoted, length, atom } = found.groups!;
    const list = lists.at(-1)!;
    if (open) {
      const inner: Word[] = [];
      list.push(inner);
      lists.push(inner);
    } else if (close) lists.pop();
    else if (length) {
      list.push(command.slice(pattern.lastIndex, pattern.lastIndex + Number(length)));
      pattern.lastIndex += Number(length);
    } else list.push(atom ?? quoted.replace(/\\(.)/g, "$1"));
  }
  return lists[0];
}
