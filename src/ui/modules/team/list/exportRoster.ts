import { exportCsv, toQuotedCsv } from "@/ui/records/exports";

interface RosterMember {
  firstName: string;
  lastName: string;
  role: string;
  department: string | null;
  designation: string | null;
  email: string | null;
  mobile: string | null;
  /** The status as the table shows it, such as "On Probation". */
  status: string;
}

export const exportRoster = (members: readonly RosterMember[], today: string): Promise<boolean> =>
  exportCsv(
    toQuotedCsv([
      ["First Name", "Last Name", "Role", "Department", "Designation", "Email", "Phone", "Status"],
      ...members.map((member) => [
        member.firstName,
        member.lastName,
        member.role,
        member.department ?? "",
        member.designation ?? "",
        member.email ?? "",
        member.mobile ?? "",
        member.status,
      ]),
    ]),
    `team-roster-${today}.csv`,
  );
