import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { canSeeRecord } from "@server/api/recordAccess";
import { checkNoUnpaidExpenses } from "@server/business/expenses";
import {
  activeTaskMembers,
  addPeriodTask,
  addTask,
  addTasksDueThisMonth,
  changeTaskStatus,
  checkActiveMemberIds,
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

/** Adds the details of the task's client and service. `memberNames` contains the assignees, then the reviewers. */
const toTask = memoize(
  (
    task: TaskRecord,
    client: ShownClient | undefined,
    service: ShownService | undefined,
    ...memberNames: string[]
  ): Task => {
    const assigneeNames = memberNames.slice(0, task.assigneeIds.length);
    const reviewerNames = memberNames.slice(task.assigneeIds.length);
    // With the spread records at the start, this would take 5 times as long.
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

function createTaskDescriber(firm: Firm): (task: TaskRecord) => Task {
  const clients = firm.detailsById("clients", "clientCode", "businessName");
  const services = firm.detailsById("services", "name", "category", "isRecurring", "frequency");
  const staff = firm.namesById("staff");
  const nameOf = (id: string) => staff.get(id) ?? "";
  return (task) =>
    toTask(
      task,
      clients.get(task.clientId),
      services.get(task.serviceId ?? ""),
      ...task.assigneeIds.map(nameOf),
      ...task.reviewerIds.map(nameOf),
    );
}
export const describeTask = (firm: Firm, task: TaskRecord): Task => createTaskDescriber(firm)(task);

const targetOrStartDate = ({ targetDate, startDate }: TaskRecord) => targetDate ?? startDate;
const compareByTargetDate = (one: TaskRecord, other: TaskRecord) =>
  Number(targetOrStartDate(one) > targetOrStartDate(other)) -
  Number(targetOrStartDate(one) < targetOrStartDate(other));

/**
 * A request can name one person (`assigneeId`), a list (`assigneeIds`) or both. Returns undefined if it names nobody,
 * and an empty list if it contains one.
 */
const mergeMemberIds = (first: string | undefined, all: string[] | undefined) =>
  first ? [first, ...(all ?? [])] : all;

/**
 * Returns the assignees for a new task without any: the client's assignees, and the caller if they couldn't see the
 * task otherwise.
 */
function defaultAssigneeIds(
  { firm, caller }: StaffRequest,
  clientId: string,
  reviewerIds: string[],
): string[] {
  const assigneeIds = listClientStaffIds(firm, clientId, "Assignee");
  const memberIds = [...assigneeIds, ...reviewerIds];
  const visibleStaff = firm.staffWithVisibleRecords("tasks");
  // A task without members is visible to all users who see its client.
  const isVisible =
    memberIds.length === 0 || visibleStaff === "all" || memberIds.some((id) => visibleStaff.has(id));
  return isVisible ? assigneeIds : [...assigneeIds, caller.id];
}

/** Notifies the members who are new in the tasks, except the caller. `before` is the task before its change. */
export function notifyNewMembers(
  { live, firm, caller }: StaffRequest,
  tasks: TaskRecord[],
  before?: TaskRecord,
) {
  const previousMemberIds = new Set([caller.id, ...(before ? taskMemberIds(before) : [])]);
  const newAssignments = tasks.map((task) => ({
    task,
    to: [...taskMemberIds(task)].filter((id) => !previousMemberIds.has(id)),
  }));
  notifyAssignees(live, firm, newAssignments);
}

/**
 * Whether a user was removed from a task, or can't see it any more because it has other members now. This user couldn't
 * stop a running timer.
 */
const hasLostAccess = (
  { unrestricted }: Firm,
  userId: string,
  before: TaskRecord,
  task: TaskRecord,
): boolean =>
  !taskMemberIds(task).has(userId) &&
  (taskMemberIds(before).has(userId) || !canSeeRecord(unrestricted, userId, "tasks", task.id));

/** A firm can require that all items of the checklist are ticked before a task is completed. */
function checkChecklistCompleted(firm: Firm, taskId: string): void {
  if (getSetting(firm, "access_controls").taskCompletionRestriction !== "compliance") return;
  const openItems = firm.list("taskChecklistItems", { taskId }).filter(({ completed }) => !completed);
  if (openItems.length === 0) return;
  const openItemsText =
    openItems.length > 1
      ? `${openItems.length} checklist items are`
      : `The checklist item "${openItems[0].title}" is`;
  throw new Refusal("conflict", `${openItemsText} still open. Tick all items before you complete the task.`);
}

export const listTasks = (firm: Firm, where: Where<"tasks">): Task[] =>
  firm.list("tasks", where).sort(compareByTargetDate).map(createTaskDescriber(firm));

export const tasks = defineHandlers<typeof taskOperations>({
  "tasks.list": {
    right: "task:view",
    run: async ({ firm }, { clientId, assigneeId }) => {
      if (!clientId) await firm.preload("tasks");
      const foundTasks = firm.list("tasks", { clientId, assigneeIds: assigneeId }).sort(compareByTargetDate);
      return { items: await mapInSlices(foundTasks, createTaskDescriber(firm)) };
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
      const reviewers = mergeMemberIds(reviewerId, reviewerIds) ?? [];
      const assignees =
        mergeMemberIds(assigneeId, assigneeIds) ?? defaultAssigneeIds(request, clientId, reviewers);
      const task = addTask(firm, {
        ...fields,
        assigneeIds: checkActiveMemberIds(firm, assignees),
        reviewerIds: checkActiveMemberIds(firm, reviewers),
      });
      notifyNewMembers(request, [task]);
      return describeTask(firm, task);
    },
  },
  "tasks.generateForPeriod": {
    right: "task:create",
    run: (request, period) => {
      const { firm, clock } = request;
      checkDates({ startDate: period.startDate });
      const task = addPeriodTask(firm, period);
      if (!isLatePeriod(task, clock.today())) notifyNewMembers(request, [task]);
      return describeTask(firm, task);
    },
  },
  "tasks.generateFromCompliance": {
    right: "task:create",
    run: (request, { clientId }) => {
      const { firm, clock } = request;
      const today = clock.today();
      firm.getOrThrow("clients", clientId);
      const newTasks = addTasksDueThisMonth(firm, clientId, today);
      notifyNewMembers(
        request,
        newTasks.filter((task) => !isLatePeriod(task, today)),
      );
      return { created: newTasks.map(createTaskDescriber(firm)) };
    },
  },
  "tasks.delete": {
    right: "task:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        // Logs the time of a running timer, which would be lost with the task.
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
      if (status === "Completed") checkChecklistCompleted(firm, id);
      // When staff members leave the firm, only their open tasks are reassigned. So a closed task may have former
      // members, who are removed when it is opened again.
      const isReopened = !isOpen(task) && isOpen({ status });
      const updatedTask = changeTaskStatus(
        firm,
        task,
        status,
        isReopened ? activeTaskMembers(firm, task) : {},
      );
      notifyNewMembers(request, [updatedTask], task);
      return describeTask(firm, updatedTask);
    },
  },
  "tasks.updateAssignment": {
    right: "task:edit",
    run: (request, { id, assigneeIds, reviewerIds, madeOf }) => {
      const { firm, clock } = request;
      const before = firm.getOrThrow("tasks", id);
      checkEditConflict(updateTaskAssignmentInputSchema, madeOf, before);
      const memberIds = {
        assigneeIds: assigneeIds && checkActiveMemberIds(firm, assigneeIds, before.assigneeIds),
        reviewerIds: reviewerIds && checkActiveMemberIds(firm, reviewerIds, before.reviewerIds),
      };
      const logDetails = {
        happened: "assigned",
        summary: `changed who works on the task ${taskTitle(firm, before)}`,
        metadata: taskMemberChanges(before, memberIds),
      };
      return firm.runInTransaction(() => {
        const task = keepCompletionTime(firm, before, () => firm.edit("tasks", id, memberIds, logDetails));
        notifyNewMembers(request, [task], before);
        stopTimers(
          firm,
          clock.now(),
          (timer) => timer.taskId === id && hasLostAccess(firm, timer.userId, before, task),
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
      const newStatuses = [billingStatus, paymentStatus, filingStatus].filter(Boolean);
      const logDetails = {
        summary: `marked the task ${taskTitle(firm, before)} as ${newStatuses.join(" and ")}`,
      };
      // The filing date is the day on which the status became "Filed". Any other status clears it.
      const hasNewFilingStatus = filingStatus && filingStatus !== before.filingStatus;
      const filedDate = hasNewFilingStatus ? (filingStatus === "Filed" ? clock.today() : null) : undefined;
      const task = keepCompletionTime(firm, before, () =>
        firm.edit("tasks", id, { ...changes, filedDate }, newStatuses.length > 0 ? logDetails : {}),
      );
      return describeTask(firm, task);
    },
  },
});
