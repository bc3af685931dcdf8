import { inIndia, startOfDay } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { TimesheetRecord } from "@server/store/tables/timesheet";

const MINUTE_MS = 60_000;

/** The whole minutes between two instants, as entries of the days in India on which they lie. A day ends at 23:59. */
export function timedEntries(
  startedAt: string,
  stoppedAt: string,
): Pick<TimesheetRecord, "date" | "startTime" | "endTime">[] {
  const minutes = Math.floor((Date.parse(stoppedAt) - Date.parse(startedAt)) / MINUTE_MS);
  let from = Math.floor(Date.parse(startedAt) / MINUTE_MS) * MINUTE_MS;
  const end = from + minutes * MINUTE_MS;
  const entries = [];
  while (from < end) {
    const { day: date, time: startTime } = inIndia(new Date(from).toISOString());
    const midnight = Date.parse(startOfDay(date, 1));
    const endTime = end < midnight ? inIndia(new Date(end).toISOString()).time : "23:59";
    if (startTime < endTime) entries.push({ date, startTime, endTime });
    from = midnight;
  }
  return entries;
}

/** Ends the timer of a task, and logs its time for whoever started it. Answers the last entry, if there is one. */
export function stopTimer(
  firm: Firm,
  taskId: string,
  now: string,
  remarks: string | null = null,
): TimesheetRecord | undefined {
  const timer = firm.find("timers", { taskId });
  if (!timer) return undefined;
  const { clientId, name } = firm.need("tasks", taskId);
  const linked = { userId: timer.userId, logType: "task_linked", taskId, clientId, name, remarks } as const;
  return firm.together(() => {
    firm.whole.forget("timers", timer.id);
    return timedEntries(timer.startedAt, now)
      .map((entry) => firm.add("timesheet", { ...entry, ...linked }))
      .at(-1);
  });
}
