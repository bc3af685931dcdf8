import type { Shift } from "@/contract/constants/settings";
import type { RendererInput } from "@/contract/registry";
import { type Column, EMAIL_ALIASES, MOBILE_ALIASES } from "@/rules/imports/columns";
import type { Row } from "@/rules/imports/readSheet";

type NewStaff = RendererInput<"team.import">["rows"][number];

export const staffImportColumns: Column<keyof NewStaff>[] = [
  {
    heading: "First Name",
    field: "displayName",
    aliases: ["Name", "Full Name", "Employee Name", "Emp Name", "Name of Employee", "Staff Name"],
    isRequired: true,
  },
  { heading: "Last Name", aliases: ["Surname"] },
  { heading: "Email ID", field: "email", aliases: EMAIL_ALIASES, isRequired: true },
  { heading: "Mobile Number", field: "mobile", aliases: MOBILE_ALIASES },
  { heading: "Designation", field: "designation", aliases: ["Job Title", "Position"] },
  { heading: "Role", field: "role", aliases: ["User Role"] },
  { heading: "Department", field: "department", aliases: ["Dept"] },
  { heading: "Shift", field: "shift", aliases: ["Shift Name"] },
  {
    heading: "Joining Date",
    field: "joiningDate",
    aliases: ["Date of Joining", "DOJ", "Joined", "Joined On", "Join Date", "Start Date"],
    isDate: true,
  },
];

const EMAIL_RE = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/**
 * Converts a row into a new staff member, or explains why it can't be imported. The row contains the shift's name
 * instead of its id.
 */
export function mapRow(
  row: Row,
  rowNumber: number,
  shifts: readonly Shift[],
): { rowNumber: number; input: NewStaff } | { rowNumber: number; error: string } {
  const getText = (heading: string) => String(row[heading] ?? "").trim() || undefined;
  const firstName = getText("First Name");
  const email = getText("Email ID");
  if (!firstName) return { rowNumber, error: "Missing First Name." };
  if (!email) return { rowNumber, error: "Missing Email ID." };
  if (!EMAIL_RE.test(email)) return { rowNumber, error: "Invalid Email ID." };
  const mobile = getText("Mobile Number");
  // Some lists have "-" or "not yet" instead of a number. Such texts and incomplete numbers are ignored.
  const hasMobile = mobile && mobile.length >= 6 && /\d/.test(mobile);
  if (hasMobile && mobile.length > 20) {
    return { rowNumber, error: `Unreadable Mobile Number "${mobile}" — use one complete number.` };
  }
  const shift = getText("Shift");
  const input = {
    email,
    displayName: [firstName, getText("Last Name")].filter(Boolean).join(" "),
    mobile: hasMobile ? mobile : undefined,
    role: getText("Role"),
    designation: getText("Designation"),
    department: getText("Department"),
    shift: shifts.find(({ name }) => name.trim().toLowerCase() === shift?.toLowerCase())?.id ?? shift,
    joiningDate: getText("Joining Date"),
  };
  return { rowNumber, input };
}
