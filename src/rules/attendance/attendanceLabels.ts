import type { AttendanceStatus, WorkLocation } from "@/contract/constants/attendance";
import { twoDigits } from "@/rules/timesheet/loggedTime";
import { isAtWork, type Punches } from "./punches";

/** A status without a label here means "Present". Whether the staff member was late is shown by `timelinessLabel`. */
const LABELS: Partial<Record<AttendanceStatus, string>> = {
  on_leave: "On Leave",
  absent: "Absent",
  holiday: "Holiday",
  weekend: "Weekend",
};
export const attendanceLabel = (status: AttendanceStatus): string => LABELS[status] ?? "Present";

const VARIANTS = { on_leave: "warning", absent: "danger", holiday: "neutral", weekend: "neutral" } as const;
export const attendanceVariant = (status: AttendanceStatus) =>
  status in VARIANTS ? VARIANTS[status as keyof typeof VARIANTS] : "success";

/** Returns undefined if the staff member hasn't punched in. */
export function timelinessLabel({ status, clockIn }: { status: AttendanceStatus; clockIn: string | null }) {
  if (!clockIn) return undefined;
  return status === "late" ? "Late" : "On Time";
}

export const WORK_LOCATION_LABEL: Record<WorkLocation, string> = {
  office: "Office",
  home: "Home",
  unknown: "—",
};

const MINUTE_MS = 60_000;
/** Formats the time at work, such as "08h:05m". Without a punch-out, the time until now counts. */
export function activeDurationLabel(punches: Punches, now: number): string {
  const { clockIn, clockOut } = punches;
  if (clockIn && !clockOut && !isAtWork(punches, now)) return "—";
  const until = clockOut ? Date.parse(clockOut) : now;
  const minutes = clockIn ? Math.max(0, Math.floor((until - Date.parse(clockIn)) / MINUTE_MS)) : 0;
  return `${twoDigits(Math.floor(minutes / 60))}h:${twoDigits(minutes % 60)}m`;
}
