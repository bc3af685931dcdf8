import type { LiveEvents } from "@server/api/liveEvents";
import { canSignIn } from "@server/api/rights";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import type { NewRecord } from "@server/store/tables";
import type { EnrollmentRecord, ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { ClientAssigneeRole } from "@/contract/constants/clientAssignees";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { ScheduleOverride } from "@/contract/services";
import {
  findPeriod,
  periodsToDoThisMonth,
  periodTaskKey,
  type Recurrence,
  type SchedulePeriod,
} from "@/rules/services/schedule";
import { describeEnrollment } from "./enrollments";
import { checkStillInFirm } from "./staff";

const MAX_TASK_NAME_LENGTH = 200;

const INITIAL_STATUSES = {
  status: "Pending",
  billingStatus: "Not Billed",
  paymentStatus: "Not Paid",
  filingStatus: "Not Filed",
} as const;

/** Set `filingStatus` only for tasks that need no filing. Without a target date, a task is due on its end date. */
export const addTask = (
  firm: Firm,
  task: Omit<NewRecord<"tasks">, keyof typeof INITIAL_STATUSES> & Partial<Pick<TaskRecord, "filingStatus">>,
): TaskRecord =>
  firm.add("tasks", {
    ...INITIAL_STATUSES,
    ...task,
    targetDate: task.targetDate || task.endDate || undefined,
  });

/** Names a task in messages and the log, such as "GSTR-3B - Jul 2026 of Silk House". */
export const taskTitle = (firm: Firm, { name, clientId }: TaskRecord): string =>
  `${name} of ${firm.nameOf("clients", clientId)}`;

/** Metadata of a task's log entry. Agents use it to detect changes. */
export interface TaskLogMetadata {
  status?: TaskStatus;
  /** Ids of members who were removed from the task. */
  takenOff?: string[];
  putOn?: string[];
}

export function changeTaskStatus(
  firm: Firm,
  task: TaskRecord,
  status: TaskStatus,
  changes: Partial<TaskRecord> = {},
): TaskRecord {
  const summary = `moved the task ${taskTitle(firm, task)} to ${status}`;
  const metadata: TaskLogMetadata = { status, ...(changes.assigneeIds && taskMemberChanges(task, changes)) };
  return firm.edit(
    "tasks",
    task.id,
    { ...changes, status },
    { happened: "statusChanged", summary, metadata },
  );
}

/**
 * Runs a `change` that doesn't concern the task's status. A completed task keeps its `updatedAt`, which shows when it
 * was completed.
 */
export const keepCompletionTime = (firm: Firm, before: TaskRecord, change: () => TaskRecord): TaskRecord =>
  firm.runInTransaction(() => {
    const task = change();
    if (task.status !== "Completed" || task === before) return task;
    return firm.unrestricted.write("tasks", { ...task, updatedAt: before.updatedAt });
  });

export const taskMemberIds = ({ assigneeIds, reviewerIds }: TaskRecord): Set<string> =>
  new Set([...assigneeIds, ...reviewerIds]);

/** The ids of members who are added to a task or removed from it. */
export function taskMemberChanges(
  before: TaskRecord,
  {
    assigneeIds = before.assigneeIds,
    reviewerIds = before.reviewerIds,
  }: Partial<Pick<TaskRecord, "assigneeIds" | "reviewerIds">>,
): TaskLogMetadata {
  const previousIds = taskMemberIds(before);
  const newIds = new Set([...assigneeIds, ...reviewerIds]);
  return {
    takenOff: [...previousIds].filter((id) => !newIds.has(id)),
    putOn: [...newIds].filter((id) => !previousIds.has(id)),
  };
}

/** Returns the ids without duplicates. Refuses members who have left the firm, unless they are in `before`. */
export function checkActiveMemberIds(
  firm: Firm,
  ids: readonly string[],
  before: readonly string[] = [],
): string[] {
  const uniqueIds = [...new Set(ids)];
  for (const id of uniqueIds) if (!before.includes(id)) checkStillInFirm(firm, id);
  return uniqueIds;
}

/** The ids of active members who have this role for a client. */
export function listClientStaffIds(
  { unrestricted }: Firm,
  clientId: string,
  role: ClientAssigneeRole,
): string[] {
  const assignments = unrestricted.list("clientAssignees", { clientId }).filter((each) => each.role === role);
  const staff = unrestricted.list("staff", { id: new Set(assignments.map(({ userId }) => userId)) });
  return staff.filter(canSignIn).map(({ id }) => id);
}

/** The assignees and reviewers who haven't left the firm. If no assignee remains, the client's assignees take over. */
export function activeTaskMembers(firm: Firm, { clientId, assigneeIds, reviewerIds }: TaskRecord) {
  const staff = firm.unrestricted.list("staff", { id: new Set([...assigneeIds, ...reviewerIds]) });
  const activeIds = new Set(staff.filter(canSignIn).map(({ id }) => id));
  const activeAssigneeIds = assigneeIds.filter((id) => activeIds.has(id));
  return {
    assigneeIds:
      activeAssigneeIds.length > 0 || assigneeIds.length === 0
        ? activeAssigneeIds
        : listClientStaffIds(firm, clientId, "Assignee"),
    reviewerIds: reviewerIds.filter((id) => activeIds.has(id)),
  };
}

/**
 * How often and on which days a client's service is due. An enrollment can't change `dueTiming`, which decides whether
 * a task is due within its period or in the month after.
 */
export const serviceRecurrence = (service: ServiceRecord, enrollment?: EnrollmentRecord): Recurrence => ({
  ...describeEnrollment(service, enrollment),
  dueTiming: service.dueTiming,
});

/** Dates that differ from the service's usual ones, by period key. */
export const scheduleOverridesByPeriod = ({
  schedule,
}: ServiceRecord): ReadonlyMap<string, ScheduleOverride> =>
  new Map(schedule?.map((override) => [override.periodKey, override]));

interface PeriodTaskFields {
  clientId: string;
  serviceId: string;
  periodKey: string;
  /**
   * The start date that the screen showed. It is ignored if the firm has set another start date for this single period,
   * because the screen doesn't load such dates.
   */
  startDate?: string;
  /** Defaults to the client's assignees. */
  assigneeIds?: string[];
  /** Members who review the task in addition to the client's auditors. */
  extraReviewerIds?: string[];
}

/** Returns a name such as "GSTR-3B - Jul 2026". A long service name is cut. */
export function periodTaskName({ name }: ServiceRecord, { periodLabel }: SchedulePeriod): string {
  const ending = ` - ${periodLabel}`;
  return name.slice(0, MAX_TASK_NAME_LENGTH - ending.length) + ending;
}

/** Adds the task for one period of a client's service. Refuses a second task for the same period. */
export function addPeriodTask(
  firm: Firm,
  { clientId, serviceId, periodKey, ...options }: PeriodTaskFields,
): TaskRecord {
  firm.getOrThrow("clients", clientId);
  const service = firm.getOrThrow("services", serviceId);
  const enrollment = firm.unrestricted.find("clientServiceEnrollments", { clientId, serviceId });
  const scheduleOverrides = scheduleOverridesByPeriod(service);
  const period = findPeriod(serviceRecurrence(service, enrollment), periodKey, scheduleOverrides);
  if (!period) {
    refuseField(
      "periodKey",
      `${service.name} has no period "${periodKey}". Choose a period that matches the service's frequency.`,
    );
  }
  const existingTask = firm.unrestricted
    .list("tasks", { clientId })
    .find((task) => task.serviceId === serviceId && task.periodKey === periodKey);
  if (existingTask) throw new Refusal("conflict", `This client already has the task ${existingTask.name}.`);

  const assigneeIds = options.assigneeIds ?? listClientStaffIds(firm, clientId, "Assignee");
  const reviewerIds = [...listClientStaffIds(firm, clientId, "Auditor"), ...(options.extraReviewerIds ?? [])];
  return addTask(firm, {
    clientId,
    serviceId,
    periodKey,
    name: periodTaskName(service, period),
    startDate: (!scheduleOverrides.get(periodKey)?.startDay && options.startDate) || period.startDate,
    targetDate: period.targetDate,
    endDate: period.endDate,
    assigneeIds: checkActiveMemberIds(firm, assigneeIds),
    reviewerIds: checkActiveMemberIds(firm, reviewerIds),
  });
}

const findPeriodsWithTask = ({ unrestricted }: Firm, clientId: string): ReadonlySet<string> =>
  new Set(unrestricted.list("tasks", { clientId }).map(periodTaskKey));

/** Adds the tasks that a client's services need this month, except for periods in `periodsWithTask`. */
export function addTasksDueThisMonth(
  firm: Firm,
  clientId: string,
  today: string,
  periodsWithTask = findPeriodsWithTask(firm, clientId),
): TaskRecord[] {
  const enrollments = firm.unrestricted.list("clientServiceEnrollments", { clientId });
  const enabledEnrollments = new Map(
    enrollments.filter(({ enabled }) => enabled).map((enrollment) => [enrollment.serviceId, enrollment]),
  );
  const duePeriods = firm.unrestricted
    .list("services", { id: new Set(enabledEnrollments.keys()) })
    .flatMap((service) => {
      const enrollment = enabledEnrollments.get(service.id);
      const periods = periodsToDoThisMonth(
        { ...serviceRecurrence(service, enrollment), activeFrom: enrollment?.activeFrom },
        today,
        scheduleOverridesByPeriod(service),
      );
      return periods.map(({ key }) => ({ clientId, serviceId: service.id, periodKey: key }));
    });
  return firm.runInTransaction(() =>
    duePeriods
      .filter((work) => !periodsWithTask.has(periodTaskKey(work)))
      .map((work) => addPeriodTask(firm, work)),
  );
}

/** Shows a desktop notification to each new assignee. Several tasks share one notification. */
export function notifyAssignees(
  live: LiveEvents,
  firm: Firm,
  assignments: readonly { task: TaskRecord; to: Iterable<string> }[],
): void {
  const tasksByMember = new Map<string, TaskRecord[]>();
  for (const { task, to } of assignments) {
    for (const userId of to) tasksByMember.set(userId, [...(tasksByMember.get(userId) ?? []), task]);
  }
  for (const [userId, tasks] of tasksByMember) {
    const [{ id: taskId, name: title, clientId }] = tasks;
    const others = tasks.length - 1;
    const first = `${title} for ${firm.nameOf("clients", clientId)}`;
    live.sendNotification([userId], {
      kind: "task.assigned",
      title: others > 0 ? `${tasks.length} tasks assigned to you` : "Task assigned to you",
      body: others > 0 ? `${first}, and ${others} more` : first,
      target: others > 0 ? { kind: "home" } : { kind: "task", taskId, title },
    });
  }
}
