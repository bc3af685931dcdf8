import type { AttendanceStatus } from "@/contract/constants/attendance";
import { formatShortWeekday } from "@/ui/kit/dates";
import { MONTHLY_DAY_META } from "./dayStatus";

/** A staff member's status by date. Future days and those before the staff member joined have none. */
export type StatusByDay = ReadonlyMap<string, AttendanceStatus>;

export const toStatusByDay = (
  rows: readonly { date: string; status: AttendanceStatus }[] = [],
): StatusByDay => new Map(rows.map(({ date, status }) => [date, status]));

/** Such as "18/30": the number of days on which the staff member was present, and of all days in the grid. */
export function formatDaysPresent(statusByDay: StatusByDay, days: readonly string[]): string {
  const present = days.filter((day) => ["present", "late"].includes(statusByDay.get(day) ?? ""));
  return `${present.length}/${days.length}`;
}

const statusCode = (status?: AttendanceStatus) => (status ? MONTHLY_DAY_META[status].code : "-");

/** Converts the grid to a table for the exported Excel file. */
export const createExportTable = (
  members: readonly { name: string; statusByDay: StatusByDay }[],
  days: readonly string[],
): string[][] => [
  ["Name", "Total", ...days.map((day) => `${day.slice(8)} ${formatShortWeekday(day)}`)],
  ...members.map(({ name, statusByDay }) => [
    name,
    formatDaysPresent(statusByDay, days),
    ...days.map((day) => statusCode(statusByDay.get(day))),
  ]),
];
