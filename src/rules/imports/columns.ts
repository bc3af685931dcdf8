/** A column of an imported spreadsheet. */
export interface Column<Field = string> {
  /** The column's heading in lists that Kavlo exports. */
  heading: string;
  /** The field of the new record. */
  field?: Field;
  /** Headings that other programs and users often use for this column. */
  aliases?: readonly string[];
  isRequired?: true;
  isDate?: true;
}

export const EMAIL_ALIASES = ["Email", "Email ID", "Email Address", "Mail ID", "Mail"];
export const MOBILE_ALIASES = ["Mobile", "Mob No", "Phone", "Phone No", "Contact No", "Cell No", "Telephone"];

const singular = (word: string): string => word.replace(/ies$/, "y").replace(/(?<=ss|x)es$|(?<!s)s$/, "");

/** Removes differences that don't matter: capitals, spaces, punctuation and plural. */
function normalizeHeading(heading: string): string {
  const words = heading.toLowerCase().match(/[\p{L}\p{M}\d]+/gu) ?? [];
  return words.map(singular).join("").replace("number", "no");
}

/** Finds the headings in a spreadsheet that match each column. */
export function matchColumns(columns: readonly Column[], headings: readonly string[]) {
  const normalizedHeadings = headings.map(normalizeHeading);
  const findHeadings = (names: readonly string[]): string[] => {
    const normalizedNames = names.map(normalizeHeading);
    return headings.filter((_, index) => normalizedNames.includes(normalizedHeadings[index]));
  };
  /** If a spreadsheet has two columns called "Email", the second one is read as "Email_1". */
  const includeRepeats = (name: string) =>
    headings.filter((each) => each === name || each.replace(/_\d+$/, "") === name);
  const headingsByColumn = new Map<Column, readonly string[]>();
  for (const column of columns) {
    const { heading, aliases = [], isRequired } = column;
    // The exact heading is preferred, then the leftmost matching one.
    const exactHeadings = headings.filter((each) => each === heading);
    const matchingHeadings = [
      ...new Set([...exactHeadings, ...findHeadings([heading]), ...findHeadings(aliases)]),
    ];
    // Further headings are only used if the column is required. An empty "GSTIN" must not be filled from "GST", which
    // may contain "Regular".
    if (matchingHeadings.length > 0)
      headingsByColumn.set(
        column,
        isRequired ? matchingHeadings.flatMap(includeRepeats) : matchingHeadings.slice(0, 1),
      );
  }
  const usedHeadings = new Set([...headingsByColumn.values()].map(([first]) => first));
  return {
    headingsByColumn,
    unused: headings.filter((heading) => !usedHeadings.has(heading)),
    missing: columns.filter((column) => column.isRequired && !headingsByColumn.has(column)),
  };
}
