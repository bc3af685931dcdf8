import type { AttendanceRosterRow } from "@/contract/attendance";

/** Each member has one row a day. */
export interface RosterRow extends AttendanceRosterRow {
  id: string;
}

export const getEmployeeName = ({ employeeName, userId }: AttendanceRosterRow): string =>
  employeeName ?? userId;

/** Who came last stands first; who hasn't come follows by name. Of a search only those whose name has it in it. */
export function searchRoster(rows: readonly AttendanceRosterRow[], search: string): RosterRow[] {
  const wanted = search.trim().toLowerCase();
  return rows
    .filter((row) => getEmployeeName(row).toLowerCase().includes(wanted))
    .map((row) => ({ ...row, id: row.userId }))
    .sort(
      (one, other) =>
        (other.clockIn ?? "").localeCompare(one.clockIn ?? "") ||
        getEmployeeName(one).localeCompare(getEmployeeName(other)),
    );
}
