/** Of a letter, beside its height. */
export const LETTER_WIDTH_RATIO = 0.62;
/** What a cell keeps free beside its text, in points, and that in letters. */
export const CELL_PADDING_PT = 9;
const PADDING_LETTERS = 2;
/** Longer words may break. */
const LONGEST_WORD = 20;
/** In letters. */
const WIDEST = 30;
/** In points. Then shorter words break, too. */
const SMALLEST = 5;

const most = (numbers: readonly number[]) => numbers.reduce((high, number) => Math.max(high, number), 1);
const total = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

/**
 * How wide the columns of a printed table are, and how large its letters, both in points. No number breaks: a column is as
 * wide as its longest word, the others give way, and where they can't, all is set smaller than `largest`. A row may have
 * fewer cells than the table has columns.
 */
export function fitColumns(
  columns: readonly { w?: number }[],
  rows: readonly (readonly string[])[],
  width: number,
  largest: number,
): { widths: number[]; fontSize: number } {
  const texts = columns.map((_, column) => rows.map((row) => row[column] ?? ""));
  const words = texts.map((column) =>
    Math.min(most(column.flatMap((text) => text.split(/\s+/).map(lengthOf))), LONGEST_WORD),
  );
  const padding = columns.length * CELL_PADDING_PT;
  const fitting = (width - padding) / (total(words) * LETTER_WIDTH_RATIO);
  const fontSize = Math.max(Math.min(largest, fitting), SMALLEST);
  const asked = columns.map(
    ({ w }, column) =>
      w || Math.min(most(texts[column].map(({ length }) => length)), WIDEST) + PADDING_LETTERS,
  );
  const least = words.map(
    (letters) => letters * LETTER_WIDTH_RATIO * Math.min(fontSize, fitting) + CELL_PADDING_PT,
  );
  return { widths: share(width, asked, least), fontSize };
}

/** In letters. A comma between digits takes half the room of one. */
const lengthOf = (word: string) => word.length - (word.match(/[.,](?=\d)/g)?.length ?? 0) / 2;

/** Divides a width as it is asked for, but so that each has its least. */
function share(width: number, asked: readonly number[], least: readonly number[]): number[] {
  const isShort = asked.map(() => false);
  for (;;) {
    const left = width - total(least.filter((_, column) => isShort[column]));
    const sum = total(asked.filter((_, column) => !isShort[column]));
    const widths = asked.map((part, column) => (isShort[column] ? least[column] : (part / sum) * left));
    const next = widths.findIndex((points, column) => points < least[column] - 0.01);
    if (next < 0) return widths;
    isShort[next] = true;
  }
}
