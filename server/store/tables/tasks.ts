import { taskAttachmentSchema } from "@/contract/taskAttachments";
import { taskChecklistItemSchema } from "@/contract/taskChecklistItems";
import { taskCommentSchema } from "@/contract/taskComments";
import { type TaskDocumentRequest, taskDocumentRequestSchema } from "@/contract/taskDocumentRequests";
import { type TaskExpense, taskExpenseSchema } from "@/contract/taskExpenses";
import { type TaskFeedback, taskFeedbackSchema } from "@/contract/taskFeedback";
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

export interface DocumentRequestRecord extends Omit<TaskDocumentRequest, "clientDocumentName"> {
  /** Its place in the list. */
  sortOrder: number;
}

type ExpenseRecord = Omit<TaskExpense, "employeeName" | "attachmentCount">;
type FeedbackRecord = Omit<TaskFeedback, "employeeName">;

export const taskTables = {
  tasks: table(shownAs<TaskRecord>(taskSchema), {
    of: { clientId: "clients" },
    refers: { serviceId: "services", assigneeIds: "staff", reviewerIds: "staff" },
    sight: {
      right: "task:view",
      holdsOthers: true,
      setting: "taskAccessRestriction",
      people: ["assigneeIds", "reviewerIds"],
      sharesNobodys: true,
    },
    portal: "own",
    noun: "task",
    name: "name",
    find: ["status"],
    lists: ["assigneeIds", "reviewerIds"],
    order: "createdAt",
    resource: "tasks",
  }),
  taskChecklistItems: table(taskChecklistItemSchema, {
    of: { taskId: "tasks" },
    noun: "checklist item",
    name: "title",
    order: "sortOrder",
    resource: "task-checklist-items",
  }),
  taskDocumentRequests: table(shownAs<DocumentRequestRecord>(taskDocumentRequestSchema), {
    of: { taskId: "tasks" },
    refers: { clientDocumentId: "clientDocuments" },
    unlinks: ["clientDocumentId"],
    portal: "own",
    noun: "document request",
    name: "name",
    find: ["clientDocumentId"],
    order: "sortOrder",
    resource: "task-document-requests",
  }),
  taskComments: table(taskCommentSchema, {
    of: { taskId: "tasks" },
    noun: "comment",
    order: "-createdAt",
    resource: "task-comments",
  }),
  /** What was spent on a task that is gone was spent all the same. */
  taskExpenses: table(shownAs<ExpenseRecord>(taskExpenseSchema), {
    of: { taskId: "tasks" },
    outlives: true,
    refers: { employeeId: "staff" },
    noun: "expense",
    name: "particulars",
    find: ["expenseDate"],
    order: "-createdAt",
    resource: "task-expenses",
  }),
  /** The record of a file has the file's id. */
  taskAttachments: table(taskAttachmentSchema, {
    of: { taskId: "tasks", expenseId: "taskExpenses" },
    noun: "file",
    name: "originalName",
    order: "-createdAt",
    resource: "task-attachments",
  }),
  taskFeedback: table(shownAs<FeedbackRecord>(taskFeedbackSchema), {
    of: { taskId: "tasks" },
    refers: { employeeId: "staff" },
    noun: "feedback",
    order: "createdAt",
    resource: "task-feedback",
  }),
};
