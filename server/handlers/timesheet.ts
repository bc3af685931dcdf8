import { setImmediate } from "node:timers/promises";
import { defineHandlers } from "@server/api/defineHandlers";
import { canSignIn } from "@server/api/rights";
import { listStaffWithDeleted } from "@server/business/staff";
import { stopTimer, stopTimers } from "@server/business/timers";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { TimesheetRecord } from "@server/store/tables/timesheet";
import { minuteOfDay } from "@/contract/shifts";
import {
  type TimesheetLog,
  type timesheetOperations,
  updateTimesheetLogInputSchema,
} from "@/contract/timesheet";

function describe(firm: Firm, entries: TimesheetRecord[]): TimesheetLog[] {
  const staff = firm.namesById("staff");
  const clients = firm.namesById("clients");
  const taskIds = new Set(entries.flatMap(({ taskId }) => taskId ?? []));
  const tasks = new Map(firm.unrestricted.list("tasks", { id: taskIds }).map(({ id, name }) => [id, name]));
  return entries.map(({ taskId, ...entry }) => ({
    ...entry,
    // A deleted task can't be opened any more. Its time has its name.
    taskId: taskId && tasks.has(taskId) ? taskId : null,
    employeeName: staff.get(entry.userId) ?? null,
    clientName: clients.get(entry.clientId ?? "") ?? null,
    taskName: tasks.get(taskId ?? "") ?? null,
  }));
}

const startOf = ({ date, startTime }: TimesheetRecord) => `${date} ${startTime}`;
const newestFirst = (one: TimesheetRecord, other: TimesheetRecord) =>
  startOf(one) < startOf(other) ? 1 : -1;

type Changes = Partial<Omit<TimesheetRecord, "id" | "userId" | "createdAt">>;

/** Times without seconds, since they are compared as texts; and the client and the name of the task that is named. */
function settled<C extends Changes>(firm: Firm, changes: C, before?: TimesheetRecord): C {
  const { startTime, endTime, taskId, clientId, name } = changes;
  const task = taskId ? firm.getOrThrow("tasks", taskId) : undefined;
  const isElsewhere =
    changes.logType === "non_task_linked" || (clientId !== undefined && clientId !== before?.clientId);
  // Whoever works on a client's tasks may not see the client.
  if (!task && clientId && clientId !== before?.clientId && !firm.find("tasks", { clientId }))
    firm.getOrThrow("clients", clientId);
  return {
    ...changes,
    ...(startTime && { startTime: startTime.slice(0, 5) }),
    ...(endTime && { endTime: endTime.slice(0, 5) }),
    // Time for something else leaves its task, also a deleted one that no form shows.
    ...(taskId === undefined && isElsewhere && { taskId: null }),
    ...(taskId !== undefined && { name: name ?? task?.name ?? null }),
    ...(task && { clientId: task.clientId }),
  };
}

/** Nobody works ahead, backwards, or at two things at once. */
function checkTimes(firm: Firm, today: string, entry: TimesheetRecord, before?: TimesheetRecord): void {
  const { id, userId, date, startTime, endTime } = entry;
  if (date > today && date !== before?.date) refuseField("date", "Future dates can't be logged");
  if (endTime <= startTime) refuseField("endTime", "The end must be after the start.");
  const other = firm
    .list("timesheet", { userId }, [date, date])
    .find((entry) => entry.id !== id && startTime < entry.endTime && entry.startTime < endTime);
  if (other) refuseField("endTime", `This overlaps your ${other.startTime}–${other.endTime} entry.`);
}

const toHours = (minutes: number) => Math.round((minutes / 60) * 100) / 100;

/** How long somebody worked, and for whom: the longest first. */
function sumUp(entries: readonly TimesheetRecord[], clients: ReadonlyMap<string, string>) {
  const minutes = new Map<string | null, number>();
  for (const { clientId, startTime, endTime } of entries) {
    const worked = minuteOfDay(endTime) - minuteOfDay(startTime);
    minutes.set(clientId, (minutes.get(clientId) ?? 0) + worked);
  }
  const byClient = [...minutes].sort(([, one], [, other]) => other - one);
  return {
    totalHours: toHours(byClient.reduce((sum, [, worked]) => sum + worked, 0)),
    byClient: byClient.map(([clientId, worked]) => ({
      clientId,
      clientName: clients.get(clientId ?? "") ?? null,
      hours: toHours(worked),
    })),
  };
}

export const timesheet = defineHandlers<typeof timesheetOperations>({
  "timesheet.create": {
    right: "member",
    run: ({ firm, caller, clock }, fields) => {
      const blank = { clientId: null, taskId: null, name: null, remarks: null };
      const entry = settled(firm, { ...blank, ...fields });
      return firm.runInTransaction(() => {
        const added = firm.add("timesheet", { ...entry, userId: caller.id });
        checkTimes(firm, clock.today(), added);
        return describe(firm, [added])[0];
      });
    },
  },
  "timesheet.update": {
    right: "member",
    run: ({ firm, clock }, { id, madeOf, ...changes }) =>
      firm.runInTransaction(() => {
        const before = firm.getOrThrow("timesheet", id);
        checkEditConflict(updateTimesheetLogInputSchema, madeOf, describe(firm, [before])[0], changes);
        const entry = firm.edit("timesheet", id, settled(firm, changes, before));
        const isMoved = (["date", "startTime", "endTime"] as const).some(
          (field) => entry[field] !== before[field],
        );
        if (isMoved) checkTimes(firm, clock.today(), entry, before);
        return describe(firm, [entry])[0];
      }),
  },
  "timesheet.delete": {
    right: "member",
    run: ({ firm }, { id }) => describe(firm, [firm.remove("timesheet", id)])[0],
  },
  "timesheet.list": {
    right: "member",
    run: (request, { id, from = "", to = "9999", taskId }) => {
      const { firm } = request;
      if (taskId) firm.getOrThrow("tasks", taskId);
      // Whoever sees a task sees who worked on it, and how long.
      const found = taskId
        ? firm.unrestricted.list("timesheet", { taskId, userId: id }, [from, to])
        : firm.list("timesheet", { userId: id ?? request.caller.id }, [from, to]);
      return { items: describe(firm, found.sort(newestFirst)) };
    },
  },
  "timesheet.summaryByRange": {
    right: "timesheet:view",
    run: async ({ firm, staffInScope }, { from, to }) => {
      const clients = firm.namesById("clients");
      const items = [];
      for (const member of listStaffWithDeleted(firm, staffInScope())) {
        const { id: userId, displayName: employeeName } = member;
        const entries = firm.list("timesheet", { userId }, [from, to]);
        if (entries.length > 0 || canSignIn(member)) {
          items.push({ userId, employeeName, ...sumUp(entries, clients) });
        }
        // A large firm's year takes seconds, and others want an answer meanwhile.
        await setImmediate();
      }
      return { items };
    },
  },
  "timesheet.startTimer": {
    right: "task:view",
    run: ({ firm, caller, clock }, { taskId }) =>
      firm.runInTransaction(() => {
        const running = firm.find("timers", { taskId });
        if (running) return { taskId, startedAt: running.startedAt };
        const startedAt = clock.now();
        // His time would count twice.
        stopTimers(firm, startedAt, ({ userId }) => userId === caller.id);
        firm.add("timers", { id: taskId, taskId, userId: caller.id, startedAt });
        return { taskId, startedAt };
      }),
  },
  "timesheet.stopTimer": {
    right: "task:view",
    run: ({ firm, clock }, { taskId, remarks }) => {
      firm.getOrThrow("tasks", taskId);
      const logs = describe(firm, stopTimer(firm, taskId, clock.now(), remarks));
      return { log: logs.at(-1) ?? null, logs };
    },
  },
  "timesheet.getActiveTimer": {
    right: "task:view",
    run: ({ firm }, { taskId }) => {
      firm.getOrThrow("tasks", taskId);
      const timer = firm.find("timers", { taskId });
      return { timer: timer ? { taskId, startedAt: timer.startedAt } : null };
    },
  },
});
