import { minuteOfDay } from "@/contract/shifts";
import type { TimesheetLog } from "@/contract/timesheet";

/** The duration of an entry in minutes. 0 if it doesn't end after its start. */
export const logDurationMinutes = ({
  startTime,
  endTime,
}: Pick<TimesheetLog, "startTime" | "endTime">): number =>
  Math.max(0, minuteOfDay(endTime) - minuteOfDay(startTime));

export const twoDigits = (part: number) => String(part).padStart(2, "0");

/** Rounds the minutes before splitting them. Otherwise, 59.6 minutes would become "00:60". */
function splitMinutes(minutes: number): [string, string] {
  const whole = Math.round(minutes);
  return [twoDigits(Math.floor(whole / 60)), twoDigits(whole % 60)];
}

/** "02Hrs:05Mins" for 125 minutes. */
export function formatHrsMins(minutes: number): string {
  const [hours, rest] = splitMinutes(minutes);
  return `${hours}Hrs:${rest}Mins`;
}

const weekday = new Intl.DateTimeFormat("en-GB", { weekday: "short", timeZone: "UTC" });
const dayOfMonth = new Intl.DateTimeFormat("en-GB", { day: "2-digit", month: "short", timeZone: "UTC" });
const formatDay = (day: string) => `${weekday.format(new Date(day))} ${dayOfMonth.format(new Date(day))}`;

/**
 * Describes the time that a stopped timer has logged, such as "Logged 05Hrs:35Mins." If the timer ran for several
 * days, the text contains them: "Logged 63Hrs:57Mins from Fri 01 Jan to Mon 04 Jan."
 */
export function describeLoggedTime(
  logs: readonly Pick<TimesheetLog, "date" | "startTime" | "endTime">[],
): string {
  const total = formatHrsMins(logs.reduce((minutes, log) => minutes + logDurationMinutes(log), 0));
  const days = logs.map(({ date }) => date).sort();
  const [first, last] = [days[0], days.at(-1)];
  return first === last || !last
    ? `Logged ${total}.`
    : `Logged ${total} from ${formatDay(first)} to ${formatDay(last)}.`;
}

/** "02:05:00" for 125 minutes. */
export const formatHms = (minutes: number): string => `${splitMinutes(minutes).join(":")}:00`;
