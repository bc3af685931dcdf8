import type { AttendanceStatus } from "@/contract/constants/attendance";
import { formatShortWeekday } from "@/ui/kit/dates";
import { MONTHLY_DAY_META } from "./dayStatus";

/** By the day. Of days to come, and of those before he joined, a member has none. */
export type Statuses = ReadonlyMap<string, AttendanceStatus>;

export const statusesOf = (rows: readonly { date: string; status: AttendanceStatus }[] = []): Statuses =>
  new Map(rows.map(({ date, status }) => [date, status]));

/** "18/30": the days on which a member came, of all that the grid has. */
export function presenceOf(statuses: Statuses, days: readonly string[]): string {
  const present = days.filter((day) => ["present", "late"].includes(statuses.get(day) ?? ""));
  return `${present.length}/${days.length}`;
}

const statusCode = (status?: AttendanceStatus) => (status ? MONTHLY_DAY_META[status].code : "-");

/** The grid as a sheet. */
export const gridTable = (
  members: readonly { name: string; statuses: Statuses }[],
  days: readonly string[],
): string[][] => [
  ["Name", "Total", ...days.map((day) => `${day.slice(8)} ${formatShortWeekday(day)}`)],
  ...members.map(({ name, statuses }) => [
    name,
    presenceOf(statuses, days),
    ...days.map((day) => statusCode(statuses.get(day))),
  ]),
];
