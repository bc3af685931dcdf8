import type { TaskStatus } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";

/** A task as the lists of the Tasks module show, group and search it. */
export interface DisplayTask {
  id: string;
  displayId: string;
  name: string;
  clientName: string;
  clientCode: string;
  service: string;
  category: string;
  /** All of them, or "Unassigned" alone. */
  assigneeNames: readonly string[];
  reviewerNames: readonly string[];
  type: "Recurring" | "One-Time";
  /** How often the service is due: of recurring tasks only. */
  frequency?: string;
  status: TaskStatus;
  billingStatus: "Billed" | "Ready to Bill" | "Non Billable";
  /** The day on which it is due, else the one on which it starts. */
  targetDate: string;
}

/** What people call a task by: "#TSK7F3E2". */
export const shortTaskId = (id: string): string => `#TSK${id.replaceAll("-", "").slice(0, 5).toUpperCase()}`;

const namesOf = (names: readonly string[] | undefined, name: string | undefined) =>
  names?.length ? names : name ? [name] : [];
export const assigneeNamesOf = ({ assigneeNames, assigneeName }: Task): readonly string[] =>
  namesOf(assigneeNames, assigneeName);
export const reviewerNamesOf = ({ reviewerNames, reviewerName }: Task): readonly string[] =>
  namesOf(reviewerNames, reviewerName);

function billingOf({ billingStatus, paymentStatus }: Task): DisplayTask["billingStatus"] {
  if (billingStatus === "Billed") return "Billed";
  return paymentStatus === "Paid" ? "Ready to Bill" : "Non Billable";
}

const UNASSIGNED = ["Unassigned"];
const rows = new WeakMap<Task, DisplayTask>();

/** The same task gives the same row, so that whoever works something out of 20,000 rows does it once. */
export function toDisplayTask(task: Task): DisplayTask {
  const known = rows.get(task);
  if (known) return known;
  const assigneeNames = assigneeNamesOf(task);
  const row: DisplayTask = {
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
    billingStatus: billingOf(task),
    targetDate: task.targetDate || task.startDate,
  };
  rows.set(task, row);
  return row;
}
