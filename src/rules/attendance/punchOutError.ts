import type { TimesheetPunchOutRule } from "@/contract/constants/settings";
import type { TimesheetLog } from "@/contract/timesheet";
import { logDurationMinutes } from "@/rules/timesheet/loggedTime";

/**
 * Returns why a staff member can't punch out yet, or undefined. They must log time first, and the firm can require a
 * minimum of hours.
 */
export function punchOutError(
  logs: readonly Pick<TimesheetLog, "startTime" | "endTime">[],
  { enabled, minHours }: TimesheetPunchOutRule,
): { title: string; body: string } | undefined {
  const hours = logs.reduce((minutes, log) => minutes + logDurationMinutes(log), 0) / 60;
  if (enabled && hours < minHours) {
    return {
      title: `Log ${minHours} hours of timesheet first`,
      body: `You've logged ${Math.round(hours * 10) / 10}h today. Add the rest before you punch out.`,
    };
  }
  if (logs.length > 0) return undefined;
  return {
    title: "Log today's timesheet first",
    body: "Add at least one timesheet entry for today before you punch out.",
  };
}
