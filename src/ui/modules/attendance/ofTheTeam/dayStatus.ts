import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { BadgeVariant } from "@/ui/kit/Badge";

/** What the team's tables say of a day. */
export const ATTENDANCE_STATUS_LABEL: Record<AttendanceStatus, string> = {
  present: "Present",
  late: "Late",
  absent: "Absent",
  half_day: "Half day",
  on_leave: "On leave",
  holiday: "Holiday",
  weekend: "Weekend",
};
export const ATTENDANCE_STATUS_VARIANT: Record<AttendanceStatus, BadgeVariant> = {
  present: "success",
  late: "warning",
  absent: "danger",
  half_day: "warning",
  on_leave: "warning",
  holiday: "neutral",
  weekend: "neutral",
};

/** The short form, where a month of days stands in a row. */
export const MONTHLY_DAY_META: Record<AttendanceStatus, { code: string; variant: BadgeVariant }> = {
  present: { code: "P", variant: "success" },
  late: { code: "P", variant: "success" },
  absent: { code: "A", variant: "danger" },
  on_leave: { code: "A", variant: "danger" },
  half_day: { code: "½", variant: "neutral" },
  weekend: { code: "WK", variant: "warning" },
  holiday: { code: "HLY", variant: "info" },
};

const MINUTE_MS = 60_000;

/** "8h 05m" between the punches. */
export function totalHoursLabel(clockIn: string | null, clockOut: string | null): string {
  const minutes = clockIn && clockOut ? (Date.parse(clockOut) - Date.parse(clockIn)) / MINUTE_MS : 0;
  if (minutes <= 0) return "—";
  const whole = Math.round(minutes);
  return `${Math.floor(whole / 60)}h ${String(whole % 60).padStart(2, "0")}m`;
}
