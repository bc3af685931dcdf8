import type { DailyJob } from "./daily";

const tellWindows = (at: string, resource: string): DailyJob => ({
  at,
  run: async ({ live }, { id }) => live.sendEvent(id, { type: "data.changed", resource }),
});

/**
 * Windows keep what they have read, and some stay open overnight: there an invoice that was sent would never become
 * overdue. What follows from the day stands everywhere, so this names no resource that they know, and all is loaded
 * again. Punches have a day of their own.
 */
export const newDay = [tellWindows("00:00", "day"), tellWindows("05:30", "attendance")];
