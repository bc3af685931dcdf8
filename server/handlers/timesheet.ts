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
    // The id of a deleted task is left out, because the task can't be opened. `name` still contains its name.
    taskId: taskId && tasks.has(taskId) ? taskId : null,
    employeeName: staff.get(entry.userId) ?? null,
    clientName: clients.get(entry.clientId ?? "") ?? null,
    taskName: tasks.get(taskId ?? "") ?? null,
  }));
}

const startTimestamp = ({ date, startTime }: TimesheetRecord) => `${date} ${startTime}`;
const compareNewestFirst = (one: TimesheetRecord, other: TimesheetRecord) =>
  startTimestamp(one) < startTimestamp(other) ? 1 : -1;

type EntryChanges = Partial<Omit<TimesheetRecord, "id" | "userId" | "createdAt">>;

/**
 * Converts the fields that the user has entered to those that are stored: times without seconds, because they are
 * compared as texts, and the client and name of the task.
 */
function toStoredEntryFields<C extends EntryChanges>(firm: Firm, changes: C, before?: TimesheetRecord): C {
  const { startTime, endTime, taskId, clientId, name } = changes;
  const task = taskId ? firm.getOrThrow("tasks", taskId) : undefined;
  const isForOtherWork =
    changes.logType === "non_task_linked" || (clientId !== undefined && clientId !== before?.clientId);
  // Users can log time for clients that they can't see if they see one of the client's tasks.
  if (!task && clientId && clientId !== before?.clientId && !firm.find("tasks", { clientId }))
    firm.getOrThrow("clients", clientId);
  return {
    ...changes,
    ...(startTime && { startTime: startTime.slice(0, 5) }),
    ...(endTime && { endTime: endTime.slice(0, 5) }),
    // An entry for another client, or for work without a task, is removed from its task. The form can't do this if the
    // task was deleted, because it doesn't show the task any more.
    ...(taskId === undefined && isForOtherWork && { taskId: null }),
    ...(taskId !== undefined && { name: name ?? task?.name ?? null }),
    ...(task && { clientId: task.clientId }),
  };
}

/** Refuses future dates, an end before the start, and times that overlap with another entry of the user. */
function checkTimes(firm: Firm, today: string, entry: TimesheetRecord, before?: TimesheetRecord): void {
  const { id, userId, date, startTime, endTime } = entry;
  if (date > today && date !== before?.date) refuseField("date", "Future dates can't be logged");
  if (endTime <= startTime) refuseField("endTime", "The end must be after the start.");
  const overlappingEntry = firm
    .list("timesheet", { userId }, [date, date])
    .find((entry) => entry.id !== id && startTime < entry.endTime && entry.startTime < endTime);
  if (overlappingEntry)
    refuseField(
      "endTime",
      `This overlaps your ${overlappingEntry.startTime}–${overlappingEntry.endTime} entry.`,
    );
}

const toHours = (minutes: number) => Math.round((minutes / 60) * 100) / 100;

/** Sums the hours in total and for each client, highest first. */
function summarizeHours(entries: readonly TimesheetRecord[], clients: ReadonlyMap<string, string>) {
  const minutesByClient = new Map<string | null, number>();
  for (const { clientId, startTime, endTime } of entries) {
    const workedMinutes = minuteOfDay(endTime) - minuteOfDay(startTime);
    minutesByClient.set(clientId, (minutesByClient.get(clientId) ?? 0) + workedMinutes);
  }
  const sortedClients = [...minutesByClient].sort(([, one], [, other]) => other - one);
  return {
    totalHours: toHours(sortedClients.reduce((sum, [, workedMinutes]) => sum + workedMinutes, 0)),
    byClient: sortedClients.map(([clientId, workedMinutes]) => ({
      clientId,
      clientName: clients.get(clientId ?? "") ?? null,
      hours: toHours(workedMinutes),
    })),
  };
}

export const timesheet = defineHandlers<typeof timesheetOperations>({
  "timesheet.create": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, fields) => {
      const emptyFields = { clientId: null, taskId: null, name: null, remarks: null };
      const entry = toStoredEntryFields(firm, { ...emptyFields, ...fields });
      return firm.runInTransaction(() => {
        const added = firm.add("timesheet", { ...entry, userId: caller.id });
        checkTimes(firm, clock.today(), added);
        return describe(firm, [added])[0];
      });
    },
  },
  "timesheet.update": {
    right: "anyStaff",
    run: ({ firm, clock }, { id, madeOf, ...changes }) =>
      firm.runInTransaction(() => {
        const before = firm.getOrThrow("timesheet", id);
        checkEditConflict(updateTimesheetLogInputSchema, madeOf, describe(firm, [before])[0], changes);
        const entry = firm.edit("timesheet", id, toStoredEntryFields(firm, changes, before));
        const hasNewTimes = (["date", "startTime", "endTime"] as const).some(
          (field) => entry[field] !== before[field],
        );
        if (hasNewTimes) checkTimes(firm, clock.today(), entry, before);
        return describe(firm, [entry])[0];
      }),
  },
  "timesheet.delete": {
    right: "anyStaff",
    run: ({ firm }, { id }) => describe(firm, [firm.remove("timesheet", id)])[0],
  },
  "timesheet.list": {
    right: "anyStaff",
    run: (request, { id, from = "", to = "9999", taskId }) => {
      const { firm } = request;
      if (taskId) firm.getOrThrow("tasks", taskId);
      // All users who see a task can see the time that was logged for it.
      const foundEntries = taskId
        ? firm.unrestricted.list("timesheet", { taskId, userId: id }, [from, to])
        : firm.list("timesheet", { userId: id ?? request.caller.id }, [from, to]);
      return { items: describe(firm, foundEntries.sort(compareNewestFirst)) };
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
          items.push({ userId, employeeName, ...summarizeHours(entries, clients) });
        }
        // Lets other requests run in between, because the entries of a large firm's year take seconds.
        await setImmediate();
      }
      return { items };
    },
  },
  "timesheet.startTimer": {
    right: "task:view",
    run: ({ firm, caller, clock }, { taskId }) =>
      firm.runInTransaction(() => {
        const runningTimer = firm.find("timers", { taskId });
        if (runningTimer) return { taskId, startedAt: runningTimer.startedAt };
        const startedAt = clock.now();
        // Two timers of the same user would log the same time twice.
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
