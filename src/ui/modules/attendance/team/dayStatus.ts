import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { BadgeVariant } from "@/ui/kit/Badge";

/** The labels on the team screen. The home screen shows fewer: see `attendanceLabel`. */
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

/** Short codes for the monthly grid. */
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

/** Formats the time between the punches, such as "8h 05m". */
export function totalHoursLabel(clockIn: string | null, clockOut: string | null): string {
  const minutes = clockIn && clockOut ? (Date.parse(clockOut) - Date.parse(clockIn)) / MINUTE_MS : 0;
  if (minutes <= 0) return "—";
  const roundedMinutes = Math.round(minutes);
  return `${Math.floor(roundedMinutes / 60)}h ${String(roundedMinutes % 60).padStart(2, "0")}m`;
}
