import { minuteOfDay } from "@/contract/shifts";
import type { TimesheetLog } from "@/contract/timesheet";

/** The minutes that a log lasted: none when it doesn't end after its start. */
export const logDurationMinutes = ({
  startTime,
  endTime,
}: Pick<TimesheetLog, "startTime" | "endTime">): number =>
  Math.max(0, minuteOfDay(endTime) - minuteOfDay(startTime));

/** "05", as hours and minutes are written. */
export const twoDigits = (part: number) => String(part).padStart(2, "0");

/** Rounded before it is split, or 59.6 minutes would read as 60 of them. */
function hoursAndMinutes(minutes: number): [string, string] {
  const whole = Math.round(minutes);
  return [twoDigits(Math.floor(whole / 60)), twoDigits(whole % 60)];
}

/** "02Hrs:05Mins" */
export function formatHrsMins(minutes: number): string {
  const [hours, rest] = hoursAndMinutes(minutes);
  return `${hours}Hrs:${rest}Mins`;
}

/** What a stopped timer has added, on whichever days: "Logged 05Hrs:35Mins." */
export const loggedInWords = (logs: readonly Pick<TimesheetLog, "startTime" | "endTime">[]): string =>
  `Logged ${formatHrsMins(logs.reduce((sum, log) => sum + logDurationMinutes(log), 0))}.`;

/** "02:05:00" */
export const formatHms = (minutes: number): string => `${hoursAndMinutes(minutes).join(":")}:00`;
