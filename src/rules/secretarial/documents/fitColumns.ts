/** The average width of a letter, divided by the font size. */
export const LETTER_WIDTH_RATIO = 0.62;
/** The space to the left and right of a cell's text, together. */
export const CELL_PADDING_PT = 9;
const CELL_PADDING_LETTERS = 2;
/** Longer words can be divided between two lines. */
const MAX_UNBROKEN_LETTERS = 20;
/** Texts that are longer than this don't make their column wider. */
const MAX_COLUMN_LETTERS = 30;
/** If a table is still too wide at this size, shorter words are divided too. */
const MIN_FONT_SIZE_PT = 5;

const maximum = (numbers: readonly number[]) => numbers.reduce((high, number) => Math.max(high, number), 1);
const sum = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

/**
 * Returns the widths of a printed table's columns and its font size, in points. `w` is the width that a column should
 * have in relation to the others. Each column is at least as wide as its longest word, so that no number is divided
 * between two lines. If the columns don't fit then, the font size is smaller than `maxFontSize`. Rows can have fewer
 * cells than there are columns.
 */
export function fitColumns(
  columns: readonly { w?: number }[],
  rows: readonly (readonly string[])[],
  width: number,
  maxFontSize: number,
): { widths: number[]; fontSize: number } {
  const textsByColumn = columns.map((_, column) => rows.map((row) => row[column] ?? ""));
  const longestWords = textsByColumn.map((column) =>
    Math.min(maximum(column.flatMap((text) => text.split(/\s+/).map(countLetters))), MAX_UNBROKEN_LETTERS),
  );
  const padding = columns.length * CELL_PADDING_PT;
  const fittingFontSize = (width - padding) / (sum(longestWords) * LETTER_WIDTH_RATIO);
  const fontSize = Math.max(Math.min(maxFontSize, fittingFontSize), MIN_FONT_SIZE_PT);
  const requestedWidths = columns.map(
    ({ w }, column) =>
      w ||
      Math.min(maximum(textsByColumn[column].map(({ length }) => length)), MAX_COLUMN_LETTERS) +
        CELL_PADDING_LETTERS,
  );
  const minWidths = longestWords.map(
    (letters) => letters * LETTER_WIDTH_RATIO * Math.min(fontSize, fittingFontSize) + CELL_PADDING_PT,
  );
  return { widths: divideWidth(width, requestedWidths, minWidths), fontSize };
}

/** The width of a word in letters. A comma or a point in a number is half as wide as a letter. */
const countLetters = (word: string) => word.length - (word.match(/[.,](?=\d)/g)?.length ?? 0) / 2;

/** Divides `width` among the columns in the requested proportions, but gives each column at least its minimum. */
function divideWidth(
  width: number,
  requestedWidths: readonly number[],
  minWidths: readonly number[],
): number[] {
  const hasMinWidth = requestedWidths.map(() => false);
  for (;;) {
    const remainingWidth = width - sum(minWidths.filter((_, column) => hasMinWidth[column]));
    const requestedSum = sum(requestedWidths.filter((_, column) => !hasMinWidth[column]));
    const widths = requestedWidths.map((part, column) =>
      hasMinWidth[column] ? minWidths[column] : (part / requestedSum) * remainingWidth,
    );
    const tooNarrow = widths.findIndex((points, column) => points < minWidths[column] - 0.01);
    if (tooNarrow < 0) return widths;
    hasMinWidth[tooNarrow] = true;
  }
}
