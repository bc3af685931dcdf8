import { type Task, taskSchema } from "@/contract/tasks";
import { shownAs, table } from "./table";

type Joined =
  | "clientCode"
  | "businessName"
  | "serviceName"
  | "serviceCategory"
  | "isRecurringService"
  | "serviceFrequency"
  | `${"assignee" | "reviewer"}${"Id" | "Name" | "Ids" | "Names"}`;

export interface TaskRecord extends Omit<Task, Joined> {
  /** The first is the one to ask. */
  assigneeIds: string[];
  reviewerIds: string[];
}

export const taskTables = {
  tasks: table(shownAs<TaskRecord>(taskSchema), {
    of: { clientId: "clients" },
    refers: { serviceId: "services", assigneeIds: "staff", reviewerIds: "staff" },
    sight: {
      right: "task:view",
      setting: "taskAccessRestriction",
      people: ["assigneeIds", "reviewerIds"],
      sharesNobodys: true,
    },
    noun: "task",
    name: "name",
    lists: ["assigneeIds", "reviewerIds"],
    order: "createdAt",
    resource: "tasks",
  }),
};
