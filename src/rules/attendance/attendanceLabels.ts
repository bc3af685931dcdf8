import type { AttendanceStatus, WorkLocation } from "@/contract/constants/attendance";
import { twoDigits } from "@/rules/timesheet/loggedTime";
import { isAtWork, type Punches } from "./punches";

/** Somebody's day in a word. Whether he came late is said beside it. */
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

/** Nothing of who hasn't come. */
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
/** "08h:05m" between the punches, or until now for who is still at work. */
export function activeDurationLabel(punches: Punches, now: number): string {
  const { clockIn, clockOut } = punches;
  if (clockIn && !clockOut && !isAtWork(punches, now)) return "—";
  const until = clockOut ? Date.parse(clockOut) : now;
  const minutes = clockIn ? Math.max(0, Math.floor((until - Date.parse(clockIn)) / MINUTE_MS)) : 0;
  return `${twoDigits(Math.floor(minutes / 60))}h:${twoDigits(minutes % 60)}m`;
}
