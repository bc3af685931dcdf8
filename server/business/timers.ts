import type { ServerContext } from "@server/api/defineHandlers";
import { canSeeRecord } from "@server/api/recordAccess";
import { startOfDay } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { RunningTimer, TimesheetRecord } from "@server/store/tables/timesheet";
import { toIndianTime } from "@/rules/calendar/indianTime";

const MINUTE_MS = 60_000;

/**
 * Splits the time between two timestamps into timesheet entries of whole minutes, one per day in India. A day ends at
 * 23:59.
 */
export function splitTimeByDay(
  startedAt: string,
  stoppedAt: string,
): Pick<TimesheetRecord, "date" | "startTime" | "endTime">[] {
  const minutes = Math.floor((Date.parse(stoppedAt) - Date.parse(startedAt)) / MINUTE_MS);
  let start = Math.floor(Date.parse(startedAt) / MINUTE_MS) * MINUTE_MS;
  const end = start + minutes * MINUTE_MS;
  const entries = [];
  while (start < end) {
    const { day: date, time: startTime } = toIndianTime(new Date(start).toISOString());
    const midnight = Date.parse(startOfDay(date, 1));
    const endTime = end < midnight ? toIndianTime(new Date(end).toISOString()).time : "23:59";
    if (startTime < endTime) entries.push({ date, startTime, endTime });
    start = midnight;
  }
  return entries;
}

type TimeRange = ReturnType<typeof splitTimeByDay>[number];

/** The parts of `range` that aren't logged yet, because a member can't log two tasks for the same time. */
export const unloggedParts = (range: TimeRange, logged: readonly TimeRange[]): TimeRange[] =>
  logged.reduce(
    (parts, { date, startTime, endTime }) =>
      parts.flatMap((part) => {
        if (date !== part.date || endTime <= part.startTime || part.endTime <= startTime) return part;
        const remainingParts = [
          { ...part, endTime: startTime },
          { ...part, startTime: endTime },
        ];
        return remainingParts.filter((rest) => rest.startTime < rest.endTime);
      }),
    [range],
  );

/** Stops a task's timer, and logs the time for the member who started it. Returns the new timesheet entries. */
export function stopTimer(
  firm: Firm,
  taskId: string,
  now: string,
  remarks: string | null = null,
): TimesheetRecord[] {
  const timer = firm.find("timers", { taskId });
  if (!timer) return [];
  const { userId, startedAt } = timer;
  const { clientId, name } = firm.getOrThrow("tasks", taskId);
  const taskFields = { userId, logType: "task_linked", taskId, clientId, name, remarks } as const;
  const days = [toIndianTime(startedAt).day, toIndianTime(now).day] as const;
  const logged = firm.unrestricted.list("timesheet", { userId }, days);
  return firm.runInTransaction(() => {
    firm.unrestricted.deletePermanently("timers", timer.id);
    return splitTimeByDay(startedAt, now)
      .flatMap((range) => unloggedParts(range, logged))
      .map((entry) => firm.add("timesheet", { ...entry, ...taskFields }));
  });
}

/** Stops the timers that `shouldStop` selects, and logs their time. */
export function stopTimers(
  { unrestricted }: Firm,
  now: string,
  shouldStop: (timer: RunningTimer) => boolean,
): void {
  for (const timer of unrestricted.list("timers"))
    if (shouldStop(timer)) stopTimer(unrestricted, timer.taskId, now);
}

/**
 * Stops timers of members who can no longer see the task. They couldn't stop the timer themselves, so it would log days
 * of work.
 */
export function stopTimersOfHiddenTasks({ store, clock }: ServerContext, firmId: string): void {
  const firm = store.firm(firmId, { id: null, now: clock.now });
  stopTimers(firm, clock.now(), ({ userId, taskId }) => !canSeeRecord(firm, userId, "tasks", taskId));
}
