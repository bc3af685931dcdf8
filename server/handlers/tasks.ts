import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
import { canSeeRecord } from "@server/api/recordAccess";
import { checkNoUnpaidExpenses } from "@server/business/expenses";
import {
  activeTaskMembers,
  addPeriodTask,
  addTask,
  addTasksDueThisMonth,
  changeTaskStatus,
  checkTaskMembers,
  keepCompletionTime,
  listClientStaffIds,
  notifyAssignees,
  taskMemberChanges,
  taskMemberIds,
  taskTitle,
} from "@server/business/tasks";
import { stopTimer, stopTimers } from "@server/business/timers";
import { checkDates } from "@server/store/clock";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { mapInSlices } from "@server/store/mapInSlices";
import { memoize } from "@server/store/memoize";
import { Refusal } from "@server/store/refusal";
import { getSetting } from "@server/store/settings";
import type { RecordOf, Where } from "@server/store/tables";
import type { ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import {
  type Task,
  type taskOperations,
  updateTaskAssignmentInputSchema,
  updateTaskBillingInputSchema,
} from "@/contract/tasks";
import { isLatePeriod } from "@/rules/services/schedule";
import { isOpen } from "@/rules/tasks/isOpen";

type ShownClient = Pick<RecordOf<"clients">, "clientCode" | "businessName">;
type ShownService = Pick<ServiceRecord, "name" | "category" | "isRecurring" | "frequency">;

/** A task with what others show of its client, service and people. */
const joined = memoize(
  (
    task: TaskRecord,
    client: ShownClient | undefined,
    service: ShownService | undefined,
    ...people: string[]
  ): Task => {
    const assigneeNames = people.slice(0, task.assigneeIds.length);
    const reviewerNames = people.slice(task.assigneeIds.length);
    // The spread records come last: the other way round takes 5 times as long.
    return {
      serviceName: service?.name,
      serviceCategory: service?.category,
      isRecurringService: service?.isRecurring,
      serviceFrequency: service?.frequency,
      assigneeId: task.assigneeIds[0],
      assigneeName: assigneeNames[0],
      assigneeNames,
      reviewerId: task.reviewerIds[0],
      reviewerName: reviewerNames[0],
      reviewerNames,
      ...client,
      ...task,
    };
  },
);

function describer(firm: Firm): (task: TaskRecord) => Task {
  const clients = firm.detailsById("clients", "clientCode", "businessName");
  const services = firm.detailsById("services", "name", "category", "isRecurring", "frequency");
  const staff = firm.namesById("staff");
  const nameOf = (id: string) => staff.get(id) ?? "";
  return (task) =>
    joined(
      task,
      clients.get(task.clientId),
      services.get(task.serviceId ?? ""),
      ...task.assigneeIds.map(nameOf),
      ...task.reviewerIds.map(nameOf),
    );
}
export const describeTask = (firm: Firm, task: TaskRecord): Task => describer(firm)(task);

const dueDay = ({ targetDate, startDate }: TaskRecord) => targetDate ?? startDate;
const byDueDay = (one: TaskRecord, other: TaskRecord) =>
  Number(dueDay(one) > dueDay(other)) - Number(dueDay(one) < dueDay(other));

/** The single person first, then the list. Undefined when neither was sent. */
const listed = (first: string | undefined, all: string[] | undefined) =>
  first ? [first, ...(all ?? [])] : all;

/** Who is on a new task that names nobody: its client's assignees, and whoever adds it, if he didn't see it otherwise. */
function ownPeople({ firm, caller }: MemberRequest, clientId: string, reviewerIds: string[]): string[] {
  const assigneeIds = listClientStaffIds(firm, clientId, "Assignee");
  const people = [...assigneeIds, ...reviewerIds];
  const seen = firm.staffWithVisibleRecords("tasks");
  // Nobody's task is there for all who see the client.
  const isSeen = people.length === 0 || seen === "all" || people.some((id) => seen.has(id));
  return isSeen ? assigneeIds : [...assigneeIds, caller.id];
}

/** Tells whoever is newly on a task, but for the caller, who put him there. */
export function tellNewPeople(
  { live, firm, caller }: MemberRequest,
  tasks: TaskRecord[],
  before?: TaskRecord,
) {
  const known = new Set([caller.id, ...(before ? taskMemberIds(before) : [])]);
  const given = tasks.map((task) => ({ task, to: [...taskMemberIds(task)].filter((id) => !known.has(id)) }));
  notifyAssignees(live, firm, given);
}

/** Whether somebody was taken off a task, or doesn't see it now that it is others': he couldn't stop a timer there. */
const hasLeft = ({ unrestricted }: Firm, userId: string, before: TaskRecord, task: TaskRecord): boolean =>
  !taskMemberIds(task).has(userId) &&
  (taskMemberIds(before).has(userId) || !canSeeRecord(unrestricted, userId, "tasks", task.id));

/** A firm may want nothing completed that still has something to tick. */
function checkChecklist(firm: Firm, taskId: string): void {
  if (getSetting(firm, "access_controls").taskCompletionRestriction !== "compliance") return;
  const open = firm.list("taskChecklistItems", { taskId }).filter(({ completed }) => !completed);
  if (open.length === 0) return;
  const what = open.length > 1 ? `${open.length} items of the checklist are` : `"${open[0].title}" is`;
  throw new Refusal("conflict", `${what} still open. Tick the whole checklist before you complete the task.`);
}

/** What is due first stands first. */
export const tasksShown = (firm: Firm, where: Where<"tasks">): Task[] =>
  firm.list("tasks", where).sort(byDueDay).map(describer(firm));

export const tasks = defineHandlers<typeof taskOperations>({
  "tasks.list": {
    right: "task:view",
    run: async ({ firm }, { clientId, assigneeId }) => {
      if (!clientId) await firm.preload("tasks");
      const found = firm.list("tasks", { clientId, assigneeIds: assigneeId }).sort(byDueDay);
      return { items: await mapInSlices(found, describer(firm)) };
    },
  },
  "tasks.get": {
    right: "task:view",
    run: ({ firm }, { id }) => describeTask(firm, firm.getOrThrow("tasks", id)),
  },
  "tasks.create": {
    right: "task:create",
    run: (request, { assigneeId, assigneeIds, reviewerId, reviewerIds, ...fields }) => {
      const { firm } = request;
      const { clientId, startDate, targetDate, endDate } = fields;
      checkDates({ startDate, targetDate: targetDate || undefined, endDate: endDate || undefined });
      const reviewers = listed(reviewerId, reviewerIds) ?? [];
      const assignees = listed(assigneeId, assigneeIds) ?? ownPeople(request, clientId, reviewers);
      const task = addTask(firm, {
        ...fields,
        assigneeIds: checkTaskMembers(firm, assignees),
        reviewerIds: checkTaskMembers(firm, reviewers),
      });
      tellNewPeople(request, [task]);
      return describeTask(firm, task);
    },
  },
  "tasks.generateForPeriod": {
    right: "task:create",
    run: (request, work) => {
      const { firm, clock } = request;
      checkDates({ startDate: work.startDate });
      const task = addPeriodTask(firm, work);
      if (!isLatePeriod(task, clock.today())) tellNewPeople(request, [task]);
      return describeTask(firm, task);
    },
  },
  "tasks.generateFromCompliance": {
    right: "task:create",
    run: (request, { clientId }) => {
      const { firm, clock } = request;
      const today = clock.today();
      firm.getOrThrow("clients", clientId);
      const created = addTasksDueThisMonth(firm, clientId, today);
      tellNewPeople(
        request,
        created.filter((task) => !isLatePeriod(task, today)),
      );
      return { created: created.map(describer(firm)) };
    },
  },
  "tasks.delete": {
    right: "task:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        // Whoever works on it right now shall not have worked for nothing.
        stopTimer(firm, id, clock.now());
        firm.remove("tasks", id);
        checkNoUnpaidExpenses(firm, new Set([id]));
        return {};
      }),
  },
  "tasks.updateStatus": {
    right: "task:edit",
    run: (request, { id, status }) => {
      const { firm } = request;
      const task = firm.getOrThrow("tasks", id);
      if (status === "Completed") checkChecklist(firm, id);
      // Whoever left since it was closed has given away only what was open.
      const isReopened = !isOpen(task) && isOpen({ status });
      const moved = changeTaskStatus(firm, task, status, isReopened ? activeTaskMembers(firm, task) : {});
      tellNewPeople(request, [moved], task);
      return describeTask(firm, moved);
    },
  },
  "tasks.updateAssignment": {
    right: "task:edit",
    run: (request, { id, assigneeIds, reviewerIds, madeOf }) => {
      const { firm, clock } = request;
      const before = firm.getOrThrow("tasks", id);
      checkEditConflict(updateTaskAssignmentInputSchema, madeOf, before);
      const people = {
        assigneeIds: assigneeIds && checkTaskMembers(firm, assigneeIds, before.assigneeIds),
        reviewerIds: reviewerIds && checkTaskMembers(firm, reviewerIds, before.reviewerIds),
      };
      const logDetails = {
        happened: "assigned",
        summary: `changed who works on the task ${taskTitle(firm, before)}`,
        metadata: taskMemberChanges(before, people),
      };
      return firm.runInTransaction(() => {
        const task = keepCompletionTime(firm, before, () => firm.edit("tasks", id, people, logDetails));
        tellNewPeople(request, [task], before);
        stopTimers(
          firm,
          clock.now(),
          (timer) => timer.taskId === id && hasLeft(firm, timer.userId, before, task),
        );
        return describeTask(firm, task);
      });
    },
  },
  "tasks.updateBilling": {
    right: "task:edit",
    run: ({ firm, clock }, { id, madeOf, ...changes }) => {
      const { billingStatus, paymentStatus, filingStatus, udinGeneratedOn } = changes;
      checkDates({ udinGeneratedOn: udinGeneratedOn || undefined }, clock.today());
      const before = firm.getOrThrow("tasks", id);
      checkEditConflict(updateTaskBillingInputSchema, madeOf, before, changes);
      const marks = [billingStatus, paymentStatus, filingStatus].filter(Boolean);
      const logDetails = { summary: `marked the task ${taskTitle(firm, before)} as ${marks.join(" and ")}` };
      // The day of filing is that of the mark, and goes with it.
      const isFiledAnew = filingStatus && filingStatus !== before.filingStatus;
      const filedDate = isFiledAnew ? (filingStatus === "Filed" ? clock.today() : null) : undefined;
      const task = keepCompletionTime(firm, before, () =>
        firm.edit("tasks", id, { ...changes, filedDate }, marks.length > 0 ? logDetails : {}),
      );
      return describeTask(firm, task);
    },
  },
});
