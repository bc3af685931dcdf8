import type { Desk } from "@server/door/answers";
import { isSeenBy } from "@server/door/reach";
import { startOfDay } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { RunningTimer, TimesheetRecord } from "@server/store/tables/timesheet";
import { inIndia } from "@/rules/calendar/indianTime";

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

type Stretch = ReturnType<typeof timedEntries>[number];

/** What of a stretch isn't logged yet: nobody works at two things at once. */
export const unlogged = (stretch: Stretch, logged: readonly Stretch[]): Stretch[] =>
  logged.reduce(
    (parts, { date, startTime, endTime }) =>
      parts.flatMap((part) => {
        if (date !== part.date || endTime <= part.startTime || part.endTime <= startTime) return part;
        const around = [
          { ...part, endTime: startTime },
          { ...part, startTime: endTime },
        ];
        return around.filter((rest) => rest.startTime < rest.endTime);
      }),
    [stretch],
  );

/** Ends the timer of a task, and logs its time for whoever started it. Answers the entries. */
export function stopTimer(
  firm: Firm,
  taskId: string,
  now: string,
  remarks: string | null = null,
): TimesheetRecord[] {
  const timer = firm.find("timers", { taskId });
  if (!timer) return [];
  const { userId, startedAt } = timer;
  const { clientId, name } = firm.need("tasks", taskId);
  const linked = { userId, logType: "task_linked", taskId, clientId, name, remarks } as const;
  const days = [inIndia(startedAt).day, inIndia(now).day] as const;
  const logged = firm.whole.list("timesheet", { userId }, days);
  return firm.together(() => {
    firm.whole.forget("timers", timer.id);
    return timedEntries(startedAt, now)
      .flatMap((stretch) => unlogged(stretch, logged))
      .map((entry) => firm.add("timesheet", { ...entry, ...linked }));
  });
}

/** Ends the timers that are meant: what was worked until now is logged. */
export function stopTimers({ whole }: Firm, now: string, isMeant: (timer: RunningTimer) => boolean): void {
  for (const timer of whole.list("timers")) if (isMeant(timer)) stopTimer(whole, timer.taskId, now);
}

/** Ends the timers of all who don't see their tasks any more: they couldn't, and days would be logged as their work. */
export function stopUnseenTimers({ store, clock }: Desk, firmId: string): void {
  const firm = store.firm(firmId, { id: null, now: clock.now });
  stopTimers(firm, clock.now(), ({ userId, taskId }) => !isSeenBy(firm, userId, "tasks", taskId));
}
