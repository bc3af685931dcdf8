/** A column of a list that comes in from a spreadsheet. */
export interface Column<Field = string> {
  /** What Kavlo's own lists call it. */
  heading: string;
  /** What it fills. */
  field?: Field;
  /** What it is usually called elsewhere. */
  aliases?: readonly string[];
  isRequired?: true;
  isDate?: true;
}

/** What lists of people usually call the two columns that all of them have. */
export const EMAIL_ALIASES = ["Email", "Email ID", "Email Address", "Mail ID", "Mail"];
export const MOBILE_ALIASES = ["Mobile", "Mob No", "Phone", "Phone No", "Contact No", "Cell No", "Telephone"];

const singular = (word: string): string => word.replace(/ies$/, "y").replace(/(?<=ss|x)es$|(?<!s)s$/, "");

/** Headings that differ in nothing but capitals, blanks, punctuation and plural have the same core. */
function coreOf(heading: string): string {
  const words = heading.toLowerCase().match(/[\p{L}\p{M}\d]+/gu) ?? [];
  return words.map(singular).join("").replace("number", "no");
}

/** Which columns a sheet has, by the names that it gives them, and which of its headings fit none. */
export function matchColumns(columns: readonly Column[], headings: readonly string[]) {
  const cores = headings.map(coreOf);
  const find = (names: readonly string[]): string[] => {
    const known = names.map(coreOf);
    return headings.filter((_, index) => known.includes(cores[index]));
  };
  /** A second column that the sheet calls "Email" has come as "Email_1". */
  const withRepeats = (name: string) =>
    headings.filter((each) => each === name || each.replace(/_\d+$/, "") === name);
  const names = new Map<Column, readonly string[]>();
  for (const column of columns) {
    const { heading, aliases = [], isRequired } = column;
    // Kavlo's own heading wins, then the left one of those that fit.
    const exact = headings.filter((each) => each === heading);
    const fitting = [...new Set([...exact, ...find([heading]), ...find(aliases)])];
    // Only where a row would be refused may the next one step in: "GST" beside an empty "GSTIN" may say "Regular".
    if (fitting.length > 0)
      names.set(column, isRequired ? fitting.flatMap(withRepeats) : fitting.slice(0, 1));
  }
  const used = new Set([...names.values()].map(([first]) => first));
  return {
    names,
    unused: headings.filter((heading) => !used.has(heading)),
    missing: columns.filter((column) => column.isRequired && !names.has(column)),
  };
}
