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

const weekday = new Intl.DateTimeFormat("en-GB", { weekday: "short", timeZone: "UTC" });
const dayOfMonth = new Intl.DateTimeFormat("en-GB", { day: "2-digit", month: "short", timeZone: "UTC" });
const dayInWords = (day: string) => `${weekday.format(new Date(day))} ${dayOfMonth.format(new Date(day))}`;

/**
 * What a stopped timer has added: "Logged 05Hrs:35Mins." One that was forgotten has gone on for days, which are named:
 * "Logged 63Hrs:57Mins from Fri 01 Jan to Mon 04 Jan."
 */
export function describeLoggedTime(
  logs: readonly Pick<TimesheetLog, "date" | "startTime" | "endTime">[],
): string {
  const sum = formatHrsMins(logs.reduce((minutes, log) => minutes + logDurationMinutes(log), 0));
  const days = logs.map(({ date }) => date).sort();
  const [first, last] = [days[0], days.at(-1)];
  return first === last || !last
    ? `Logged ${sum}.`
    : `Logged ${sum} from ${dayInWords(first)} to ${dayInWords(last)}.`;
}

/** "02:05:00" */
export const formatHms = (minutes: number): string => `${hoursAndMinutes(minutes).join(":")}:00`;
