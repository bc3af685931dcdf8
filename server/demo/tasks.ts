import { randomUUID } from "node:crypto";
import { addTask, changeTaskStatus } from "@server/business/tasks";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { Client } from "@/contract/clients";
import type { TaskStatus } from "@/contract/constants/tasks";
import { type Business, clientBusinesses } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { addOneTimeTasks } from "./oneTimeTasks";
import { addRecurringTasks } from "./recurringTasks";

/** The age of the oldest tasks. */
export const TASK_HISTORY_DAYS = 365;
/**
 * Older tasks are stored directly in their final state. Creating them step by step, as users do, would take most of the
 * time in which the demo firm is created.
 */
export const DETAILED_HISTORY_DAYS = 90;

export const MANAGER = "Nisha Kulkarni";

type TaskFields = Omit<
  TaskRecord,
  "id" | "createdAt" | "updatedAt" | "status" | "billingStatus" | "paymentStatus"
>;

interface TaskProgress {
  createdAt: string;
  /** On a future day, the task is still open. Late tasks have no day. */
  closedOn?: string;
  /** Set when the task is closed, such as the filing number. The status is "Completed" by default. */
  finalFields?: Partial<TaskRecord>;
  /** The status of an open task. By default, it varies. */
  openStatus?: TaskStatus;
}

/** Adds a task, and changes its status as its assignee would have done until now. */
export type AddDemoTask = (taskFields: TaskFields, progress: TaskProgress) => void;

export interface ActiveClient {
  client: Client;
  business: Business;
}

const OPEN_STATUSES: TaskStatus[] = [
  "In Progress",
  "Pending",
  "Sent for Review",
  "In Progress",
  "Pending",
  "Return for Correction",
];

/** Creates the tasks of the last year, which are nearly all completed, and open ones for the coming weeks. */
export function fillTasks(demo: DemoFirm): void {
  const { records, dayFromToday, recordsAs } = demo;
  const today = dayFromToday(0);
  const yesterday = toWorkingDay(dayFromToday(-1), -1);
  const staffNames = records.namesById("staff");
  let taskNumber = 0;

  const addDemoTask: AddDemoTask = (taskFields, { createdAt, closedOn, finalFields, openStatus }) => {
    taskNumber += 1;
    const time = `1${taskNumber % 8}:${10 + ((taskNumber * 7) % 50)}`;
    const isClosed = closedOn !== undefined && closedOn < today;
    const { status: finalStatus = "Completed", ...otherFinalFields } = finalFields ?? {};
    if (isClosed && closedOn < dayFromToday(-DETAILED_HISTORY_DAYS)) {
      const unpaid = { billingStatus: "Not Billed", paymentStatus: "Not Paid" } as const;
      const times = { createdAt, updatedAt: timestampOnDay(closedOn, time) };
      records.write("tasks", {
        ...taskFields,
        ...unpaid,
        ...otherFinalFields,
        ...times,
        status: finalStatus,
        id: randomUUID(),
      });
      return;
    }
    const task = addTask(recordsAs(MANAGER, createdAt), taskFields);
    const assignee = staffNames.get(taskFields.assigneeIds[0]) ?? MANAGER;
    if (isClosed)
      changeTaskStatus(
        recordsAs(assignee, timestampOnDay(closedOn, time)),
        task,
        finalStatus,
        otherFinalFields,
      );
    // The status depends on the task's number instead of chance, so that every new demo firm is the same.
    const currentStatus = openStatus ?? OPEN_STATUSES[Math.floor(taskNumber / 5) % OPEN_STATUSES.length];
    if (isClosed || currentStatus === "Pending" || taskFields.startDate > yesterday) return;
    changeTaskStatus(recordsAs(assignee, timestampOnDay(yesterday, time)), task, currentStatus);
  };

  const businesses = new Map(clientBusinesses.map((business) => [business.name, business]));
  const clients = records.list("clients").flatMap((client): ActiveClient[] => {
    const business = businesses.get(client.businessName);
    return business && client.status === "Active" ? [{ client, business }] : [];
  });
  addRecurringTasks(demo, clients, addDemoTask);
  addOneTimeTasks(demo, clients, addDemoTask);
}
