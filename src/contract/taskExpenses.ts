import {
  taskExpenseIncurredBy,
  taskExpensePaymentTypes,
  taskExpenseStatuses,
  taskExpenseTransactionTypes,
} from "./choices/taskExpenses";
import {
  boolean,
  coercedNumber,
  emptyOutputSchema,
  idSchema,
  integer,
  listOf,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Amounts are rupees. */
const taskExpenseFields = {
  taskId: uuid(),
  transactionType: oneOf(taskExpenseTransactionTypes),
  particulars: text({ min: 1, max: 200 }),
  amount: number({ positive: true, rupees: true }),
  expenseDate: text(),
  paymentType: oneOf(taskExpensePaymentTypes),
  incurredBy: oneOf(taskExpenseIncurredBy),
  /** Who paid, where an employee did. */
  employeeId: uuid().optional(),
};

export const taskExpenseSchema = object({
  ...taskExpenseFields,
  id: uuid(),
  particulars: text(),
  amount: coercedNumber(),
  status: oneOf(taskExpenseStatuses),
  /** Settled. */
  paid: boolean(),
  /** The invoice line that charges it to the client. */
  invoiceLineItemId: uuid().optional(),
  createdAt: text(),
  updatedAt: text(),
  employeeName: text().optional(),
  attachmentCount: integer().optional(),
});
export type TaskExpense = Read<typeof taskExpenseSchema>;

export const listTaskExpensesQuerySchema = object({ taskId: uuid() });
export const listTaskExpensesOutputSchema = object({
  items: listOf(taskExpenseSchema),
  budgetAmount: coercedNumber(),
  actualAmount: coercedNumber(),
});
export const createTaskExpenseInputSchema = object(taskExpenseFields);
export const updateTaskExpenseInputSchema = object({
  id: uuid(),
  status: oneOf(taskExpenseStatuses).optional(),
  paid: boolean().optional(),
});

export const taskExpenseOperations = {
  "taskExpenses.list": get("/v1/task-expenses", listTaskExpensesQuerySchema, listTaskExpensesOutputSchema),
  "taskExpenses.create": post("/v1/task-expenses", createTaskExpenseInputSchema, taskExpenseSchema),
  "taskExpenses.update": post("/v1/task-expenses/update", updateTaskExpenseInputSchema, taskExpenseSchema),
  "taskExpenses.delete": post("/v1/task-expenses/delete", idSchema, emptyOutputSchema),
};
