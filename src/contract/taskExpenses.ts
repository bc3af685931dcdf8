import {
  taskExpenseIncurredBy,
  taskExpensePaymentTypes,
  taskExpenseStatuses,
  taskExpenseTransactionTypes,
} from "./constants/taskExpenses";
import {
  boolean,
  coercedNumber,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  listOf,
  number,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Amounts are in rupees. */
const taskExpenseFields = {
  taskId: uuid(),
  transactionType: oneOf(taskExpenseTransactionTypes),
  particulars: text({ min: 1, max: 200 }),
  amount: number({ positive: true, rupees: true }),
  expenseDate: text(),
  paymentType: oneOf(taskExpensePaymentTypes),
  incurredBy: oneOf(taskExpenseIncurredBy),
  /** The employee who paid, if `incurredBy` is "Employee". */
  employeeId: uuid().optional(),
};

export const taskExpenseSchema = object({
  ...taskExpenseFields,
  id: uuid(),
  particulars: text(),
  amount: coercedNumber(),
  status: oneOf(taskExpenseStatuses),
  /** Whether the firm has paid the expense, or has paid it back to the employee. */
  paid: boolean(),
  /** The invoice line that bills the expense to the client. */
  invoiceLineItemId: uuid().optional(),
  createdAt: text(),
  updatedAt: text(),
  employeeName: text().optional(),
  attachmentCount: integer().optional(),
});
export type TaskExpense = Infer<typeof taskExpenseSchema>;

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
