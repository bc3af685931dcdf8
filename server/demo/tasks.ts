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

/** Since when the firm has kept its tasks here. */
export const TASK_HISTORY_DAYS = 365;
/** What was done before is written down as it ended: its steps would take more time than all the rest. */
export const DETAILED_HISTORY_DAYS = 90;

export const MANAGER = "Nisha Kulkarni";

type TaskFields = Omit<
  TaskRecord,
  "id" | "createdAt" | "updatedAt" | "status" | "billingStatus" | "paymentStatus"
>;

/** How a task goes. */
interface TaskProgress {
  createdAt: string;
  /** A day to come is the plan. Without one the work is late, and nobody knows when it will be done. */
  doneOn?: string;
  /** What stands in the task once it is over: the number of its filing, or that it was cancelled. */
  ending?: Partial<TaskRecord>;
  /** Where it is while it is open, in place of the usual. */
  status?: TaskStatus;
}

/** Adds a task, and brings it to where it is by now. */
export type AddDemoTask = (work: TaskFields, course: TaskProgress) => void;

export interface ActiveClient {
  client: Client;
  business: Business;
}

const OPEN: TaskStatus[] = [
  "In Progress",
  "Pending",
  "Sent for Review",
  "In Progress",
  "Pending",
  "Return for Correction",
];

/** A year of work: what is past is done, and what is due in the coming weeks is there in all its states. */
export function fillTasks(demo: DemoFirm): void {
  const { records, dayFromToday, recordsAs } = demo;
  const today = dayFromToday(0);
  const yesterday = toWorkingDay(dayFromToday(-1), -1);
  const staff = records.namesById("staff");
  let number = 0;

  const add: AddDemoTask = (work, { createdAt, doneOn, ending, status }) => {
    number += 1;
    const time = `1${number % 8}:${10 + ((number * 7) % 50)}`;
    const isDone = doneOn !== undefined && doneOn < today;
    const { status: ended = "Completed", ...marks } = ending ?? {};
    if (isDone && doneOn < dayFromToday(-DETAILED_HISTORY_DAYS)) {
      const unpaid = { billingStatus: "Not Billed", paymentStatus: "Not Paid" } as const;
      const times = { createdAt, updatedAt: timestampOnDay(doneOn, time) };
      records.write("tasks", { ...work, ...unpaid, ...marks, ...times, status: ended, id: randomUUID() });
      return;
    }
    const task = addTask(recordsAs(MANAGER, createdAt), work);
    const worker = staff.get(work.assigneeIds[0]) ?? MANAGER;
    if (isDone) changeTaskStatus(recordsAs(worker, timestampOnDay(doneOn, time)), task, ended, marks);
    // Numbers mix it, so that each start shows the same.
    const reached = status ?? OPEN[Math.floor(number / 5) % OPEN.length];
    if (isDone || reached === "Pending" || work.startDate > yesterday) return;
    changeTaskStatus(recordsAs(worker, timestampOnDay(yesterday, time)), task, reached);
  };

  const businesses = new Map(clientBusinesses.map((business) => [business.name, business]));
  const clients = records.list("clients").flatMap((client): ActiveClient[] => {
    const business = businesses.get(client.businessName);
    return business && client.status === "Active" ? [{ client, business }] : [];
  });
  addRecurringTasks(demo, clients, add);
  addOneTimeTasks(demo, clients, add);
}
