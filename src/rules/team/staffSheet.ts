import type { Shift } from "@/contract/choices/settings";
import type { PageInput } from "@/contract/registry";

type NewStaff = PageInput<"team.import">["rows"][number];
type Cell = string | number | boolean | undefined;

const HEADERS: Partial<Record<keyof NewStaff, string>> = {
  displayName: "First Name",
  email: "Email ID",
  mobile: "Mobile Number",
  role: "Role",
  designation: "Designation",
  department: "Department",
  shift: "Shift",
  joiningDate: "Joining Date",
};
export const headerOf = (field: string) => HEADERS[field as keyof NewStaff];

const EMAIL_RE = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const ISO_DATE_RE = /^(\d{4})-(\d{2})-(\d{2})$/;
const DAY_FIRST_DATE_RE = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/;

/** The day that spreadsheets give the number of 1 January 1970, and the first that they don't count any more. */
const EXCEL_EPOCH_OFFSET_DAYS = 25_569;
const END_OF_SERIALS = 2_958_466;
const MS_PER_DAY = 24 * 60 * 60 * 1000;

/** The member whom a row makes, or why it makes none. Nobody knows a shift's id: its name will do. */
export function mapRow(
  row: Record<string, Cell>,
  rowNumber: number,
  shifts: readonly Shift[],
): { rowNumber: number; input: NewStaff } | { rowNumber: number; error: string } {
  const textIn = (header: string) => String(row[header] ?? "").trim() || undefined;
  const firstName = textIn("First Name");
  const email = textIn("Email ID") ?? textIn("Email");
  const joined = textIn("Joining Date");
  const joiningDate = parseImportDate(row["Joining Date"]);
  if (!firstName) return { rowNumber, error: "Missing First Name." };
  if (!email) return { rowNumber, error: "Missing Email ID." };
  if (!EMAIL_RE.test(email)) return { rowNumber, error: "Invalid Email ID." };
  if (joined && !joiningDate) {
    return { rowNumber, error: `Invalid Joining Date "${joined}" — use yyyy-mm-dd or dd/mm/yyyy.` };
  }
  const mobile = textIn("Mobile Number");
  const shift = textIn("Shift");
  const input = {
    email,
    displayName: [firstName, textIn("Last Name")].filter(Boolean).join(" "),
    mobile: mobile && mobile.length >= 6 && mobile.length <= 20 ? mobile : undefined,
    role: textIn("Role"),
    designation: textIn("Designation"),
    department: textIn("Department"),
    shift: shifts.find(({ name }) => name.trim().toLowerCase() === shift?.toLowerCase())?.id ?? shift,
    joiningDate,
  };
  return { rowNumber, input };
}

/** "2027-01-05" for such a text, for "5/1/2027", and for the number of days that a spreadsheet keeps. */
function parseImportDate(cell: Cell): string | undefined {
  if (typeof cell === "number") {
    if (!(cell >= 1 && cell < END_OF_SERIALS)) return undefined;
    return new Date((Math.floor(cell) - EXCEL_EPOCH_OFFSET_DAYS) * MS_PER_DAY).toISOString().slice(0, 10);
  }
  if (typeof cell !== "string") return undefined;
  const [, year, month, day] = cell.trim().match(ISO_DATE_RE) ?? [];
  if (year) return toIsoDate(year, month, day);
  const [, firstDay, itsMonth, itsYear] = cell.trim().match(DAY_FIRST_DATE_RE) ?? [];
  return firstDay && toIsoDate(itsYear, itsMonth, firstDay);
}

/** Nothing for a day that the calendar doesn't have. */
function toIsoDate(year: string, month: string, day: string): string | undefined {
  const written = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  const date = new Date(written);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(written) ? written : undefined;
}
