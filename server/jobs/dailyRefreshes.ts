import type { DailyJob } from "./dailyJobs";

const createRefreshJob = (startTime: string, resource: string): DailyJob => ({
  startTime,
  run: async ({ live }, { id }) => live.sendEvent(id, { type: "data.changed", resource }),
});

/**
 * Windows cache data, and some stay open overnight. Without these jobs, they would never show an unpaid invoice as
 * overdue. "day" isn't a known resource, so each window reloads all its data. An attendance day begins at 5:30 a.m.
 */
export const dailyRefreshes = [createRefreshJob("00:00", "day"), createRefreshJob("05:30", "attendance")];
