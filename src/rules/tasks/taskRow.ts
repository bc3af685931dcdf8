import type { TaskStatus } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";

/** A task as the task lists show it. */
export interface DisplayTask {
  id: string;
  displayId: string;
  name: string;
  clientName: string;
  clientCode: string;
  service: string;
  category: string;
  /** "Unassigned" is the only entry if the task has no assignees. */
  assigneeNames: readonly string[];
  reviewerNames: readonly string[];
  type: "Recurring" | "One-Time";
  /** The frequency of the service, or "One-Time". */
  frequency?: string;
  status: TaskStatus;
  billingStatus: "Billed" | "Ready to Bill" | "Non Billable";
  /** The due date, or the start date if the task has none. */
  targetDate: string;
}

/** Such as "#TSK7F3E2". */
export const shortTaskId = (id: string): string => `#TSK${id.replaceAll("-", "").slice(0, 5).toUpperCase()}`;

const namesOf = (names: readonly string[] | undefined, name: string | undefined) =>
  names?.length ? names : name ? [name] : [];
export const assigneeNamesOf = ({ assigneeNames, assigneeName }: Task): readonly string[] =>
  namesOf(assigneeNames, assigneeName);
export const reviewerNamesOf = ({ reviewerNames, reviewerName }: Task): readonly string[] =>
  namesOf(reviewerNames, reviewerName);

function getBillingStatus({ billingStatus, paymentStatus }: Task): DisplayTask["billingStatus"] {
  if (billingStatus === "Billed") return "Billed";
  return paymentStatus === "Paid" ? "Ready to Bill" : "Non Billable";
}

const UNASSIGNED = ["Unassigned"];
const displayTasks = new WeakMap<Task, DisplayTask>();

/** Returns the same object for the same task, so that results for 20,000 rows can be cached. */
export function toDisplayTask(task: Task): DisplayTask {
  const cachedTask = displayTasks.get(task);
  if (cachedTask) return cachedTask;
  const assigneeNames = assigneeNamesOf(task);
  const displayTask: DisplayTask = {
    id: task.id,
    displayId: shortTaskId(task.id),
    name: task.name,
    clientName: task.businessName ?? task.clientId,
    clientCode: task.clientCode ?? "",
    service: task.serviceName ?? "—",
    category: task.serviceCategory ?? "—",
    assigneeNames: assigneeNames.length > 0 ? assigneeNames : UNASSIGNED,
    reviewerNames: reviewerNamesOf(task),
    type: task.periodKey ? "Recurring" : "One-Time",
    frequency: task.periodKey ? task.serviceFrequency : "One-Time",
    status: task.status,
    billingStatus: getBillingStatus(task),
    targetDate: task.targetDate || task.startDate,
  };
  displayTasks.set(task, displayTask);
  return displayTask;
}
