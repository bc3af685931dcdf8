import type { AttendanceRosterRow } from "@/contract/attendance";

/** One staff member's attendance on one day. `id` is the staff member's id. */
export interface RosterRow extends AttendanceRosterRow {
  id: string;
}

export const getEmployeeName = ({ employeeName, userId }: AttendanceRosterRow): string =>
  employeeName ?? userId;

/**
 * The staff members whose name contains the search text. The latest punch-in is first; those without one follow by
 * name.
 */
export function searchRoster(rows: readonly AttendanceRosterRow[], search: string): RosterRow[] {
  const searchText = search.trim().toLowerCase();
  return rows
    .filter((row) => getEmployeeName(row).toLowerCase().includes(searchText))
    .map((row) => ({ ...row, id: row.userId }))
    .sort(
      (one, other) =>
        (other.clockIn ?? "").localeCompare(one.clockIn ?? "") ||
        getEmployeeName(one).localeCompare(getEmployeeName(other)),
    );
}
