import type { Live } from "@server/door/live";
import { maySignIn } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import type { New } from "@server/store/tables";
import type { EnrollmentRecord, ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { ClientAssigneeRole } from "@/contract/choices/clientAssignees";
import type { TaskStatus } from "@/contract/choices/tasks";
import type { ScheduleOverride } from "@/contract/services";
import {
  findPeriod,
  periodOf,
  periodsToDoThisMonth,
  type Recurrence,
  type SchedulePeriod,
} from "@/rules/services/schedule";
import { describeEnrollment } from "./enrollments";
import { needHere } from "./staff";

const LONGEST_NAME = 200;

const UNTOUCHED = {
  status: "Pending",
  billingStatus: "Not Billed",
  paymentStatus: "Not Paid",
  filingStatus: "Not Filed",
} as const;

/** A filing status is given for what needs no filing. What has no target date is due on its last day. */
export const addTask = (
  firm: Firm,
  task: Omit<New<"tasks">, keyof typeof UNTOUCHED> & Partial<Pick<TaskRecord, "filingStatus">>,
): TaskRecord =>
  firm.add("tasks", { ...UNTOUCHED, ...task, targetDate: task.targetDate || task.endDate || undefined });

/** Which task it is, among those of the whole firm: "GSTR-3B - Jul 2026 of Silk House". */
export const titleOf = (firm: Firm, { name, clientId }: TaskRecord): string =>
  `${name} of ${firm.nameOf("clients", clientId)}`;

/** What the log holds of a change beside its sentence, for those who follow it. */
export interface TaskNews {
  status?: TaskStatus;
  /** Who isn't on the task any more. */
  takenOff?: string[];
  putOn?: string[];
}

export function moveTask(
  firm: Firm,
  task: TaskRecord,
  status: TaskStatus,
  changes: Partial<TaskRecord> = {},
): TaskRecord {
  const summary = `moved the task ${titleOf(firm, task)} to ${status}`;
  const metadata: TaskNews = { status, ...(changes.assigneeIds && newsOfPeople(task, changes)) };
  return firm.edit(
    "tasks",
    task.id,
    { ...changes, status },
    { happened: "statusChanged", summary, metadata },
  );
}

/**
 * Changes what stands beside a task's state. The last change of a completed one stays its completion: by that people see
 * whether it was done in time.
 */
export const besideItsState = (firm: Firm, before: TaskRecord, change: () => TaskRecord): TaskRecord =>
  firm.together(() => {
    const task = change();
    if (task.status !== "Completed" || task === before) return task;
    return firm.whole.write("tasks", { ...task, updatedAt: before.updatedAt });
  });

export const peopleOf = ({ assigneeIds, reviewerIds }: TaskRecord): Set<string> =>
  new Set([...assigneeIds, ...reviewerIds]);

/** What the log holds once others are a task's people. */
export function newsOfPeople(
  before: TaskRecord,
  {
    assigneeIds = before.assigneeIds,
    reviewerIds = before.reviewerIds,
  }: Partial<Pick<TaskRecord, "assigneeIds" | "reviewerIds">>,
): TaskNews {
  const known = peopleOf(before);
  const people = new Set([...assigneeIds, ...reviewerIds]);
  return {
    takenOff: [...known].filter((id) => !people.has(id)),
    putOn: [...people].filter((id) => !known.has(id)),
  };
}

/** The people of a task without repeats. Whoever joins must work here; who was among them before may have left since. */
export function needPeople(firm: Firm, ids: readonly string[], before: readonly string[] = []): string[] {
  const people = [...new Set(ids)];
  for (const id of people) if (!before.includes(id)) needHere(firm, id);
  return people;
}

/** Those who work for a client in a role, and are still here. */
export function clientPeople({ whole }: Firm, clientId: string, role: ClientAssigneeRole): string[] {
  const assignments = whole.list("clientAssignees", { clientId }).filter((each) => each.role === role);
  const staff = whole.list("staff", { id: new Set(assignments.map(({ userId }) => userId)) });
  return staff.filter(maySignIn).map(({ id }) => id);
}

/** A task's people who are still here. When none of its assignees is, the client's take it. */
export function peopleLeftOn(firm: Firm, { clientId, assigneeIds, reviewerIds }: TaskRecord) {
  const staff = firm.whole.list("staff", { id: new Set([...assigneeIds, ...reviewerIds]) });
  const here = new Set(staff.filter(maySignIn).map(({ id }) => id));
  const left = assigneeIds.filter((id) => here.has(id));
  return {
    assigneeIds:
      left.length > 0 || assigneeIds.length === 0 ? left : clientPeople(firm, clientId, "Assignee"),
    reviewerIds: reviewerIds.filter((id) => here.has(id)),
  };
}

/** How often a client's service is due, and on which days. When these count from is the service's to say. */
export const recurrenceOf = (service: ServiceRecord, enrollment?: EnrollmentRecord): Recurrence => ({
  ...describeEnrollment(service, enrollment),
  dueTiming: service.dueTiming,
});

/** The days that single periods of a service have, in place of its own. */
export const ownDaysOf = ({ schedule }: ServiceRecord): ReadonlyMap<string, ScheduleOverride> =>
  new Map(schedule?.map((override) => [override.periodKey, override]));

interface PeriodWork {
  clientId: string;
  serviceId: string;
  periodKey: string;
  /** As screens show it. They don't know of a day that this period alone has, which comes before it. */
  startDate?: string;
  /** In place of the client's own. */
  assigneeIds?: string[];
  /** Beside the client's own. */
  extraReviewerIds?: string[];
}

/** What the task of a period is called. */
export function taskNameOf({ name }: ServiceRecord, { periodLabel }: SchedulePeriod): string {
  const ending = ` - ${periodLabel}`;
  return name.slice(0, LONGEST_NAME - ending.length) + ending;
}

/** The task of one period of a service that a client takes. */
export function addPeriodTask(
  firm: Firm,
  { clientId, serviceId, periodKey, ...work }: PeriodWork,
): TaskRecord {
  firm.need("clients", clientId);
  const service = firm.need("services", serviceId);
  const enrollment = firm.whole.find("clientServiceEnrollments", { clientId, serviceId });
  const ownDays = ownDaysOf(service);
  const period = findPeriod(recurrenceOf(service, enrollment), periodKey, ownDays);
  if (!period) {
    refuseField(
      "periodKey",
      `${service.name} has no period "${periodKey}". Choose one that fits how often it is due.`,
    );
  }
  const known = firm.whole
    .list("tasks", { clientId })
    .find((task) => task.serviceId === serviceId && task.periodKey === periodKey);
  if (known) throw new Refusal("conflict", `This client already has the task ${known.name}.`);

  const assigneeIds = work.assigneeIds ?? clientPeople(firm, clientId, "Assignee");
  const reviewerIds = [...clientPeople(firm, clientId, "Auditor"), ...(work.extraReviewerIds ?? [])];
  return addTask(firm, {
    clientId,
    serviceId,
    periodKey,
    name: taskNameOf(service, period),
    startDate: (!ownDays.get(periodKey)?.startDay && work.startDate) || period.startDate,
    targetDate: period.targetDate,
    endDate: period.endDate,
    assigneeIds: needPeople(firm, assigneeIds),
    reviewerIds: needPeople(firm, reviewerIds),
  });
}

const periodsOf = ({ whole }: Firm, clientId: string): ReadonlySet<string> =>
  new Set(whole.list("tasks", { clientId }).map(periodOf));

/** Adds the tasks of all that a client's services have to be done this month, but for periods that `had` one. */
export function addDueTasks(
  firm: Firm,
  clientId: string,
  today: string,
  had = periodsOf(firm, clientId),
): TaskRecord[] {
  const enrollments = firm.whole.list("clientServiceEnrollments", { clientId });
  const taken = new Map(
    enrollments.filter(({ enabled }) => enabled).map((enrollment) => [enrollment.serviceId, enrollment]),
  );
  const due = firm.whole.list("services", { id: new Set(taken.keys()) }).flatMap((service) => {
    const enrollment = taken.get(service.id);
    const periods = periodsToDoThisMonth(
      { ...recurrenceOf(service, enrollment), activeFrom: enrollment?.activeFrom },
      today,
      ownDaysOf(service),
    );
    return periods.map(({ key }) => ({ clientId, serviceId: service.id, periodKey: key }));
  });
  return firm.together(() =>
    due.filter((work) => !had.has(periodOf(work))).map((work) => addPeriodTask(firm, work)),
  );
}

/** Tells people on their desktops of work that is now theirs: of several tasks at once. */
export function tellAssigned(
  live: Live,
  firm: Firm,
  given: readonly { task: TaskRecord; to: Iterable<string> }[],
): void {
  const byPerson = new Map<string, TaskRecord[]>();
  for (const { task, to } of given) {
    for (const userId of to) byPerson.set(userId, [...(byPerson.get(userId) ?? []), task]);
  }
  for (const [userId, tasks] of byPerson) {
    const [{ id: taskId, name: title, clientId }] = tasks;
    const others = tasks.length - 1;
    const first = `${title} for ${firm.nameOf("clients", clientId)}`;
    live.notify([userId], {
      kind: "task.assigned",
      title: others > 0 ? `${tasks.length} tasks assigned to you` : "Task assigned to you",
      body: others > 0 ? `${first}, and ${others} more` : first,
      target: others > 0 ? { kind: "home" } : { kind: "task", taskId, title },
    });
  }
}
