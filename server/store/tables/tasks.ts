import { taskAttachmentSchema } from "@/contract/taskAttachments";
import { taskChecklistItemSchema } from "@/contract/taskChecklistItems";
import { taskCommentSchema } from "@/contract/taskComments";
import { type TaskDocumentRequest, taskDocumentRequestSchema } from "@/contract/taskDocumentRequests";
import { type TaskExpense, taskExpenseSchema } from "@/contract/taskExpenses";
import { type TaskFeedback, taskFeedbackSchema } from "@/contract/taskFeedback";
import { type Task, taskSchema } from "@/contract/tasks";
import { storedAs, table } from "./table";

type JoinedFields =
  | "clientCode"
  | "businessName"
  | "serviceName"
  | "serviceCategory"
  | "isRecurringService"
  | "serviceFrequency"
  | `${"assignee" | "reviewer"}${"Id" | "Name" | "Ids" | "Names"}`;

export interface TaskRecord extends Omit<Task, JoinedFields> {
  /** The first assignee is the main contact for the task. */
  assigneeIds: string[];
  reviewerIds: string[];
}

export interface DocumentRequestRecord extends Omit<TaskDocumentRequest, "clientDocumentName"> {
  /** The position in the task's list of documents. */
  sortOrder: number;
}

type ExpenseRecord = Omit<TaskExpense, "employeeName" | "attachmentCount">;
type FeedbackRecord = Omit<TaskFeedback, "employeeName">;

export const taskTables = {
  tasks: table(storedAs<TaskRecord>(taskSchema), {
    parents: { clientId: "clients" },
    references: { serviceId: "services", assigneeIds: "staff", reviewerIds: "staff" },
    visibility: {
      right: "task:view",
      hasRecordsOfOtherModules: true,
      setting: "taskAccessRestriction",
      staffFields: ["assigneeIds", "reviewerIds"],
      isSharedIfUnassigned: true,
    },
    portal: "own",
    noun: "task",
    name: "name",
    indexes: ["status"],
    lists: ["assigneeIds", "reviewerIds"],
    order: "createdAt",
    resource: "tasks",
  }),
  taskChecklistItems: table(taskChecklistItemSchema, {
    parents: { taskId: "tasks" },
    noun: "checklist item",
    name: "title",
    order: "sortOrder",
    resource: "task-checklist-items",
  }),
  taskDocumentRequests: table(storedAs<DocumentRequestRecord>(taskDocumentRequestSchema), {
    parents: { taskId: "tasks" },
    references: { clientDocumentId: "clientDocuments" },
    clearedReferences: ["clientDocumentId"],
    portal: "own",
    noun: "document request",
    name: "name",
    indexes: ["clientDocumentId"],
    order: "sortOrder",
    resource: "task-document-requests",
  }),
  taskComments: table(taskCommentSchema, {
    parents: { taskId: "tasks" },
    noun: "comment",
    order: "-createdAt",
    resource: "task-comments",
  }),
  /** Expenses remain when their task is deleted, because the money was still spent. */
  taskExpenses: table(storedAs<ExpenseRecord>(taskExpenseSchema), {
    parents: { taskId: "tasks" },
    survivesParents: true,
    references: { employeeId: "staff" },
    noun: "expense",
    name: "particulars",
    indexes: ["expenseDate"],
    order: "-createdAt",
    resource: "task-expenses",
  }),
  /** An attachment's record has the same id as its file. */
  taskAttachments: table(taskAttachmentSchema, {
    parents: { taskId: "tasks", expenseId: "taskExpenses" },
    noun: "file",
    name: "originalName",
    order: "-createdAt",
    resource: "task-attachments",
  }),
  taskFeedback: table(storedAs<FeedbackRecord>(taskFeedbackSchema), {
    parents: { taskId: "tasks" },
    references: { employeeId: "staff" },
    noun: "feedback",
    order: "createdAt",
    resource: "task-feedback",
  }),
};
